import { amount, list, sameId } from '@/app/readers'
import type { Registration } from '@/components/game/gameRecord'
import { prices, tradePacks } from '@/components/game/prices'
import type { Product, Purchase } from './types'

/** All products that can be sold for money. The ids in a phone's store may be longer than these. */
export const catalogue = (): Product[] => [
  { id: 'R100070', kind: 'entry', name: `Complete for $${prices.complete}`, original: prices.complete },
  { id: 'R100069', kind: 'entry', name: `Starter for $${prices.starter}`, original: prices.starter },
  { id: 'R100048', kind: 'pass', name: 'Annual Season Pass', original: prices.seasonPass },
  { id: 'R100127', kind: 'upgrade', name: 'Upgrade to Live Stats', original: prices.upgrade },
  { id: 'A0014', kind: 'addon', name: 'Benchsafe', original: prices.benchsafe },
  {
    id: 'T0001',
    kind: 'single',
    name: `Individual trades ($${prices.singleTrade}/ea)`,
    original: prices.singleTrade,
  },
  ...tradePacks.map(([trades, price]): Product => ({
    id: skuFor('T', trades),
    kind: 'pack',
    name: `${trades} trades for $${price}`,
    original: price,
  })),
]

/**
 * Returns the number in a product id (SKU). It is the id of a package or add-on, or the number of trades in a pack.
 */
export const numberInSku = (sku: string): string => sku.replace(/^[A-Z]0*/, '')

/** Makes a product id such as "R100070" (package), "A0014" (add-on) or "T0010" (trades). */
export const skuFor = (letter: 'R' | 'A' | 'T', number: number | string): string =>
  letter + String(number).padStart(letter === 'R' ? 6 : 4, '0')

/**
 * True if a purchase from a phone's store can pay for an order of this team. Bought trades fit all teams of the
 * member.
 */
export const canUse = ({ id, team: buyer }: Purchase, team?: number | string): boolean =>
  id.startsWith('T') || buyer === undefined || sameId(buyer, team)

/** Counts the trades in purchases that the game hasn't recorded yet. "T0010" is a pack of ten trades. */
export const tradesIn = (purchases: Purchase[]): number =>
  purchases
    .filter(({ id, recorded }) => id.startsWith('T') && !recorded)
    .reduce((sum, { id, quantity }) => sum + Number(numberInSku(id)) * quantity, 0)

/**
 * Takes packages and add-ons off sale that the game doesn't offer to new teams now. Products to which the phone's
 * store has given no price get the game's price.
 */
export function checkProducts(products: Product[], terms: Registration | undefined): void {
  if (!terms) return
  const offers = new Map(
    (['packages', 'addons'] as const).flatMap((name) =>
      list(terms[name]).map(({ id, price }) => [
        skuFor(name === 'packages' ? 'R' : 'A', id ?? ''),
        amount(price, NaN),
      ]),
    ),
  )
  for (const product of products) {
    if (product.canceled) continue
    const price = offers.get(product.id)
    if (price === undefined) product.canceled = product.kind === 'entry' || product.kind === 'addon'
    else if (!Number.isNaN(price)) product.price ??= price
  }
}
