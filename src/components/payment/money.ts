import { counted } from '@/app/clock/calendar'
import { grouped } from '@/app/numbers'
import { cents } from '@/app/readers'
import { price } from '@/components/layout/form/formatters'
import type { Choice, Offer, Promo } from './types'

/**
 * Formats an amount of money: "$25", "$8.97" or "FREE". Other currencies are written as usual in the phone's region.
 */
export const money = (amount: number, currency?: string): string =>
  currency && amount
    ? new Intl.NumberFormat(undefined, { style: 'currency', currency }).format(amount)
    : price(amount)

/**
 * Puts the price on this device into a name such as "10 trades for $25". The name has the list price, which a phone's
 * store may change.
 */
export const withPrice = (name: string, price: number, currency?: string): string =>
  name.replace(/\$\d[\d,]*(\.\d+)?/, () => money(price, currency))

/**
 * Returns the offer with the price that a promo code gives it. A phone's store has fixed prices, so there a code only
 * counts if it makes the package free.
 */
export function priced(offer: Offer, promo?: Promo, store?: string): Offer {
  if (!promo || promo.pkgid !== offer.id) return offer
  if (promo.price > 0 && store && store !== 'Web') return offer
  const { price, fantasybucks } = promo
  return { ...offer, price, dollars: price, fantasybucks, currency: undefined }
}

/** The name of an offer with its price on this device, as notices show it. */
export const titleOf = ({ title, name, price, currency }: Offer): string =>
  withPrice(title || name.split(' - ')[0]!, price, currency)

export interface Totals {
  /** The amount to pay, rounded to cents. */
  price: number
  currency?: string
  /** The amount to pay in dollars. The server needs it even if the phone's store uses another currency. */
  dollars: number
  fantasybucks: number
}

/** Lists everything that the member has chosen, with the prices that they will pay. */
export const chosen = ({ package: entry, addons = [], trades, promo }: Choice, store?: string): Offer[] =>
  [entry && priced(entry, promo, store), ...addons, trades].filter((offer) => offer !== undefined)

/** Adds up what the member has to pay, in this phone's store or by card. */
export function totals(choice: Choice, store?: string): Totals {
  const sum = { price: 0, dollars: 0, fantasybucks: 0, currency: undefined as string | undefined }
  for (const offer of chosen(choice, store)) {
    const quantity = quantityOf(choice, offer)
    sum.price = cents(sum.price + offer.price * quantity)
    sum.dollars = cents(sum.dollars + offer.dollars * quantity)
    sum.fantasybucks += offer.fantasybucks
    sum.currency ??= offer.currency
  }
  return sum
}

/** For example "$25" or "3,200 FB$", or both. Empty if the member pays nothing. */
export const totalText = ({ price, currency, fantasybucks }: Totals): string =>
  [price && money(price, currency), fantasybucks && `${grouped(fantasybucks)} FB$`]
    .filter(Boolean)
    .join(' + ')

/** How many pieces of an offer the member buys. Only single trades can be bought more than once. */
export const quantityOf = ({ quantity = 1 }: Choice, { count }: Offer): number => (count === 1 ? quantity : 1)

/** Describes trades with their price, for example "3 trades for $8.97" or "10 trades for 3,200 FB$". */
export function tradesFor(trades: Offer, quantity = 1): string {
  const { price, fantasybucks } = totals({ trades, quantity })
  const cost = fantasybucks ? `${grouped(fantasybucks)} FB$` : money(price, trades.currency)
  return `${counted(trades.count! * quantityOf({ quantity }, trades), 'trade')} for ${cost}`
}

/** Returns the confirmation number that members see, without the part before the hyphen. */
export const saleNumber = (confirmation: unknown): string => String(confirmation).replace(/^\d+-/, '')
