import { products, type Product } from '../data/catalogue'
import { Refusal } from '../types'

/** An item that an app store has sold already, as the request reports it: `T0010` = "25.00|GPA.1234". */
export interface StoreOrder {
  product: Product
  amount: number
  /** Its place in the ledger. The store is no part of it: what rides along with a card order comes as "Web". */
  key: string
}

/** Stores give longer numbers than the service keeps. */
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

/** Every card is good but for two security codes, so that both kinds of refusal can be met. */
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
