import { grouped } from '@/app/numbers'
import { amount } from '@/app/readers'
import { money } from '@/components/payment/money'
import type { Offer } from '@/components/payment/types'

type Cost = Pick<Offer, 'price' | 'fantasybucks' | 'currency'>

/** "$19.95", "5,000 Fantasy Bucks", "FREE" */
export const cost = ({ price, fantasybucks, currency }: Cost): string =>
  !price && fantasybucks ? `${grouped(fantasybucks)} Fantasy Bucks` : money(price, currency)

/** A name in pieces: the price that it tells gives way to the one of now, and shows struck through if it was higher. */
interface OnSale {
  name: string
  former?: string
  price?: string
  rest?: string
}

/** "Complete for $19.95", with a code that makes it $9.95. */
export function onSale(name: string, now: Cost): OnSale {
  const [named, digits = ''] = /\$(\d[\d,]*(?:\.\d+)?)/.exec(name) ?? []
  if (!named || cost(now) === named) return { name }
  const [before = '', ...rest] = name.split(named)
  const isLess = amount(digits.replaceAll(',', '')) > now.price + 1
  return { name: before, former: isLess ? named : undefined, price: cost(now), rest: rest.join(named) }
}

/** The name of a package with its price; what costs nothing goes by the name alone. */
export function fullName({ id, name, original, ...offer }: Offer): string {
  const isPlain = id === 'seasonpass' || / for /.test(name)
  const isFree = cost(offer) === 'FREE' && !/^free/i.test(name)
  return isPlain || isFree ? name : `${name} for ${cost(original ? { ...offer, price: original } : offer)}`
}
