import { amount } from '@/app/readers'
import { price } from '@/components/layout/form/filters'
import type { Offer, Promo } from './types'

/** A name that holds a price, in pieces: the former price shows struck through before the one of now. */
interface Priced {
  name: string
  former?: string
  price?: string
  rest?: string
}

/** "Complete for $19.95" with a code that makes it $9.95. */
export function onSale(
  { name, id, price: asked }: Pick<Offer, 'name' | 'id' | 'price'>,
  promo?: Promo,
): Priced {
  const [named, digits = ''] = /\$(\d[\d,]*(?:\.\d+)?)/.exec(name) ?? []
  const now = promo && promo.pkgid === id ? promo.price : asked
  if (!named || price(now) === named) return { name }
  const [before = '', ...rest] = name.split(named)
  const isLess = amount(digits.replaceAll(',', '')) > now + 1
  return { name: before, former: isLess ? named : undefined, price: price(now), rest: rest.join(named) }
}
