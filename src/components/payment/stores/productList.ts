import { amount, count, list } from '@/app/readers'
import type { PackageRecord, Registration, UpgradeOffer } from '@/components/game/gameRecord'
import { skuFor } from '@/components/payment/catalogue'
import type { Product } from '@/components/payment/types'

/** A row of the diagnostics page: a product of the phone's store or of the game. */
export type Listed = Partial<Product> & { id: string; fantasybucks?: number; smallIconUrl?: string }

interface Terms {
  registration?: Registration
  upgrades?: UpgradeOffer
  /** True to list the game's own prices, because this device has no store. */
  hasOwnPrices: boolean
}

/** Lists everything that is or was for sale, for the diagnostics page. */
export function productList(products: Product[], { registration, upgrades, hasOwnPrices }: Terms): Listed[] {
  const listed = new Map<string, Listed>(
    products.map((product) => [product.id, { ...product, price: product.price ?? product.original }]),
  )

  function add(records: PackageRecord | PackageRecord[] | undefined, letter: 'R' | 'A' | 'T'): void {
    for (const record of list(records)) {
      const id = skuOf(record, letter)
      if (!id) continue
      const price = amount(record.price, NaN)
      const offer: Listed = {
        ...(record as Partial<Listed>),
        id,
        price: Number.isNaN(price) ? undefined : price,
        fantasybucks: count(record.fantasybucks) || undefined,
      }
      const held = listed.get(id)
      if (!held) listed.set(id, { ...offer, canceled: !!offer.price && !hasOwnPrices })
      else if (held.canceled || (hasOwnPrices && offer.price !== undefined)) {
        listed.set(id, { ...offer, ...held, price: offer.price })
      }
    }
  }

  add(registration?.packages, 'R')
  add(registration?.addons, 'A')
  add(registration?.trades, 'T')
  add(upgrades?.package, 'R')
  add(upgrades?.addon, 'A')
  add(upgrades?.trades, 'T')
  return [...listed.values()].sort(
    (one, other) => one.id.charCodeAt(0) - other.id.charCodeAt(0) || (one.price ?? 0) - (other.price ?? 0),
  )
}

/** Returns the SKU of a product. The server names some packs only by their number of trades. */
function skuOf({ id, package: trades }: PackageRecord, letter: 'R' | 'A' | 'T'): string | undefined {
  if (typeof id === 'string' && id) return skuFor(letter, id.replace(/^-/, ''))
  return !id && count(trades) > 0 ? skuFor('T', count(trades)) : undefined
}
