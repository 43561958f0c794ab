import { grouped } from '@/app/numbers'
import { amount } from '@/app/readers'
import { money } from '@/components/payment/money'
import type { Offer } from '@/components/payment/types'

type Cost = Pick<Offer, 'price' | 'fantasybucks' | 'currency'>

/** Writes a price, for example "$19.95", "5,000 Fantasy Bucks" or "FREE". */
export const priceText = ({ price, fantasybucks, currency }: Cost): string =>
  !price && fantasybucks ? `${grouped(fantasybucks)} Fantasy Bucks` : money(price, currency)

/**
 * The name of a package in three parts. `former` is the old price, which is shown crossed out; `price` is the new
 * one.
 */
interface OnSale {
  name: string
  former?: string
  price?: string
  rest?: string
}

/**
 * Replaces the price in a name such as "Complete for $19.95" with the current one, for example after a promo code.
 */
export function onSale(name: string, now: Cost): OnSale {
  const [named, digits = ''] = /\$(\d[\d,]*(?:\.\d+)?)/.exec(name) ?? []
  if (!named || priceText(now) === named) return { name }
  const [before = '', ...rest] = name.split(named)
  const isLess = amount(digits.replaceAll(',', '')) > now.price + 1
  return { name: before, former: isLess ? named : undefined, price: priceText(now), rest: rest.join(named) }
}

/** Returns the name of a package with its price. Free packages have only their name. */
export function fullName({ id, name, original, ...offer }: Offer): string {
  const isPlain = id === 'seasonpass' || / for /.test(name)
  const isFree = priceText(offer) === 'FREE' && !/^free/i.test(name)
  return isPlain || isFree
    ? name
    : `${name} for ${priceText(original ? { ...offer, price: original } : offer)}`
}
