import { products, type Product } from '../data/catalogue'
import { Refusal } from '../types'

/** An item that an app store has sold, as the request reports it: `T0010` = "25.00|GPA.1234". */
export interface StoreOrder {
  product: Product
  amount: number
  /**
   * The purchase's key among the recorded ones. It doesn't contain the store's name, because purchases that come with
   * a card order are sent as "Web".
   */
  key: string
}

/** Stores send longer numbers than the service keeps. */
const KEPT = 39

export function ledgerKey(sku: string, transaction: string): string {
  return `${sku}|${transaction.slice(0, KEPT)}`
}

export function storeOrders(params: URLSearchParams): StoreOrder[] {
  const orders = new Map<string, StoreOrder>()
  for (const [name, value] of params) {
    if (!/^[RAT]\d{4,}$/.test(name)) continue
    const product = products.find(({ sku }) => sku === name)
    if (!product) throw new Refusal(`Unknown product: ${name}`)
    const [, amount, transaction] = /^(\d{1,6}(?:\.\d+)?)\|(.+)$/.exec(value) ?? []
    if (!transaction || transaction.startsWith('BAD')) {
      throw new Refusal(`The store does not know this order: ${product.name}`)
    }
    const key = ledgerKey(name, transaction)
    orders.set(key, { product, amount: Number(amount), key })
  }
  return [...orders.values()]
}

const DECLINED = 'Your card was declined.'

/** Accepts every card except those with two security codes, one for each kind of refusal. */
export function chargeCard(params: URLSearchParams): void {
  const field = (name: string) => params.get(`creditcard${name}`)?.replace(/\s/g, '') ?? ''
  const store = params.get('store') || 'Web'
  if (store !== 'Web' || !field('number')) throw new Refusal('This order has not been paid for.')
  if (!/^\d{13,19}$/.test(field('number'))) throw new Refusal('Invalid card number provided.')
  if (!/^(0[1-9]|1[0-2])\d\d$/.test(field('exp'))) throw new Refusal('Invalid expiration date provided.')
  if (!/^\d{3,4}$/.test(field('verif'))) throw new Refusal('Invalid security code provided.')
  if (field('verif') === '222') throw new Refusal(DECLINED)
  if (field('verif') === '333') throw new Refusal([DECLINED, 'Call your bank or use another card.'])
}
