import { BENCHSAFE, SINGLE_TRADE, bucksPacks, products, terms, type Product } from '../data/catalogue'
import { promos, type Promo } from '../data/promos'
import { Refusal, type Member, type World } from '../types'
import { line, type Line } from '../world/orders'

/** Functions that read what a member has ordered. The forms for upgrades, sign-ups and trades share them. */

export function productBy(key: 'id' | 'sku', value: string): Product | undefined {
  return value ? products.find((product) => product[key] === value) : undefined
}

/** Lists all products of these kinds, in the form that the app expects. */
export function offers(...kinds: Product['kind'][]) {
  return products
    .filter(({ kind }) => kinds.includes(kind))
    .map(({ id, sku, kind, code, name, price, bucks, trades }) =>
      trades
        ? { sku, package: trades, name, price }
        : { id, sku, code, name, price, fantasybucks: bucks, seasonpass: kind === 'pass' ? 'Y' : undefined },
    )
}

const MOST_SINGLES = 100

/**
 * Reads which trades were ordered. For a pack, `choice` is the number of trades; for a pack for Fantasy Bucks, a
 * text; for single trades, their price, with the quantity in the field `paidtrades`.
 */
export function tradeLines(choice: string, params: URLSearchParams): Line[] {
  if (['', 'none', 'false'].includes(choice)) return []
  const offer = Object.hasOwn(bucksPacks, choice) ? bucksPacks[choice] : undefined
  if (offer) {
    const pack = products.find(({ trades }) => trades === offer.trades)!
    return [{ product: pack, quantity: 1, price: 0, bucks: offer.bucks }]
  }
  const single = productBy('sku', SINGLE_TRADE)!
  const count = Number(params.get('paidtrades') || 0)
  if (count || [1, single.price].includes(Number(choice))) {
    if (!Number.isInteger(count) || count < 0 || count > MOST_SINGLES) {
      throw new Refusal(`Choose 1 to ${MOST_SINGLES} trades.`)
    }
    return [line(single, count || 1)]
  }
  const pack = products.find(({ trades }) => trades === Number(choice))
  if (!pack) throw new Refusal('Unknown trade pack.')
  return [line(pack)]
}

export function addonLines(params: URLSearchParams): Line[] {
  const benchsafe = productBy('sku', BENCHSAFE)!
  const ids = new Set(params.getAll('addon').filter(Boolean))
  if ([...ids].some((id) => id !== benchsafe.id)) throw new Refusal('Unknown add-on.')
  return [...ids].map(() => line(benchsafe))
}

/**
 * Returns what the member gets with a package. If they buy a season pass for a team, the team also uses it, if that improves the team.
 */
export function packageLines(product: Product, promo?: Promo): Line[] {
  if (product.kind === 'pass') {
    return [line(product), { ...line(productBy('id', 'seasonpass')!), optional: true }]
  }
  if (promo?.pkgid !== product.id) return [line(product)]
  return [{ ...line(product), price: promo.price, bucks: promo.fantasybucks }]
}

export function promoBy(world: World, code: string, type: Promo['type']): Promo {
  const wanted = code.trim().toUpperCase()
  const promo = world.switches.promos > 0 && promos.find((one) => one.code === wanted && one.type === type)
  if (!promo) throw new Refusal('Invalid code provided.')
  return promo
}

/**
 * Refuses packages that can't be sold where the member lives. Some states forbid all paid packages, others only those
 * with high stakes.
 */
export function checkResidence(lines: Line[], { country, state }: Pick<Member, 'country' | 'state'>): void {
  const isAtHome = !country || country === 'US' || country === 'CA'
  if (!isAtHome && !terms.country.includes(country)) {
    throw new Refusal('This game is not available in your country.')
  }
  if (!isAtHome) return
  const isBarred = lines.some(
    ({ price, product: { code } }) =>
      (code && price > 0 && terms.blocked.includes(state)) ||
      (['M', 'H'].includes(code ?? '') && terms.restricted.includes(state)),
  )
  if (isBarred) throw new Refusal('This package is not available where you live.')
}
