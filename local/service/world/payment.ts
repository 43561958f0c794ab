import { products, type Product } from '../data/catalogue'
import { Refusal } from '../types'

/** A product that a phone's store has sold. The app reports it in a field such as `T0010` = "25.00|GPA.1234". */
export interface StoreOrder {
  product: Product
  amount: number
  /**
   * Identifies the purchase, for example "T0010|GPA.1234". Doesn't contain the store's name, because the app reports
   * the store as "Web" if the rest of the order is paid by card.
   */
  key: string
}

/** The game keeps only this many characters of a payment id from a phone's store. */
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

/**
 * Charges a payment card. All cards are accepted, except those with the security codes 222 and 333, which are
 * declined.
 */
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
