import { grouped } from '@/app/numbers'
import { amount } from '@/app/readers'
import { money } from '@/components/payment/money'
import type { Offer } from '@/components/payment/types'

type Cost = Pick<Offer, 'price' | 'fantasybucks' | 'currency'>

/** "$19.95", "5,000 Fantasy Bucks", "FREE" */
export const cost = ({ price, fantasybucks, currency }: Cost): string =>
  !price && fantasybucks ? `${grouped(fantasybucks)} Fantasy Bucks` : money(price, currency)

/** The parts of a package's name. `former` is a higher price in the name, shown struck through before `price`. */
interface OnSale {
  name: string
  former?: string
  price?: string
  rest?: string
}

/** Replaces the price in a name like "Complete for $19.95" by the present one, for example with a promo code. */
export function onSale(name: string, now: Cost): OnSale {
  const [named, digits = ''] = /\$(\d[\d,]*(?:\.\d+)?)/.exec(name) ?? []
  if (!named || cost(now) === named) return { name }
  const [before = '', ...rest] = name.split(named)
  const isLess = amount(digits.replaceAll(',', '')) > now.price + 1
  return { name: before, former: isLess ? named : undefined, price: cost(now), rest: rest.join(named) }
}

/** The name of a package with its price. Free packages have only the name. */
export function fullName({ id, name, original, ...offer }: Offer): string {
  const isPlain = id === 'seasonpass' || / for /.test(name)
  const isFree = cost(offer) === 'FREE' && !/^free/i.test(name)
  return isPlain || isFree ? name : `${name} for ${cost(original ? { ...offer, price: original } : offer)}`
}
