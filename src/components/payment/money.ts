import { counted } from '@/app/clock/calendar'
import { grouped } from '@/app/numbers'
import { cents } from '@/app/readers'
import { price } from '@/components/layout/form/formatters'
import type { Choice, Offer, Promo } from './types'

/** "$25", "$8.97", "FREE". Other currencies are written as usual in the phone's region. */
export const money = (amount: number, currency?: string): string =>
  currency && amount
    ? new Intl.NumberFormat(undefined, { style: 'currency', currency }).format(amount)
    : price(amount)

/**
 * The offer with the price that a promo code gives it. A phone's store charges its own price, so there a code counts only
 * if it makes the package cost no money.
 */
export function priced(offer: Offer, promo?: Promo, store?: string): Offer {
  if (!promo || promo.pkgid !== offer.id) return offer
  if (promo.price > 0 && store && store !== 'Web') return offer
  const { price, fantasybucks } = promo
  return { ...offer, price, dollars: price, fantasybucks, currency: undefined }
}

export interface Totals {
  /** Money to pay, rounded to cents. */
  price: number
  currency?: string
  /** The same in dollars, for the server. */
  dollars: number
  fantasybucks: number
}

/** All entries of a choice, with the prices that are charged. */
export const chosen = ({ package: entry, addons = [], trades, promo }: Choice, store?: string): Offer[] =>
  [entry && priced(entry, promo, store), ...addons, trades].filter((offer) => offer !== undefined)

/** What a choice costs if it is paid through this store, or by card. */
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

/** 1 for everything but single trades. */
export const quantityOf = ({ quantity = 1 }: Choice, { count }: Offer): number => (count === 1 ? quantity : 1)

/** "3 trades for $8.97", "10 trades for 3,200 FB$" */
export function tradesFor(trades: Offer, quantity = 1): string {
  const { price, fantasybucks } = totals({ trades, quantity })
  const cost = fantasybucks ? `${grouped(fantasybucks)} FB$` : money(price, trades.currency)
  return `${counted(trades.count! * quantityOf({ quantity }, trades), 'trade')} for ${cost}`
}

/** The confirmation number that members see: without the shop's number and hyphen before it. */
export const saleNumber = (confirmation: unknown): string => String(confirmation).replace(/^\d+-/, '')
