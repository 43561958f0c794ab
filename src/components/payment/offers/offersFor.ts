import { amount, count, flag, list } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { PackageRecord } from '@/components/game/gameRecord'
import { bucksPacks as packsForBucks } from '@/components/game/prices'
import { useLoginService } from '@/components/login/LoginService'
import { skuFor } from '@/components/payment/catalogue'
import { usesPass } from '@/components/payment/orders/openOrder'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Offer, OrderKind, Product } from '@/components/payment/types'

/** The packages, add-ons and trades that the server offers. */
interface Terms {
  packages?: PackageRecord[]
  addons?: PackageRecord[]
  trades?: PackageRecord[]
}

export interface Offers {
  packages: Offer[]
  addons: Offer[]
  packs: Offer[]
  /** Single trades. Missing if this screen doesn't sell them. */
  single?: Offer
  /** True if the member chooses several things and then pays. If false, a tap on an entry buys it at once. */
  isCart: boolean
}

/** Packs of trades for Fantasy Bucks. Their prices are fixed here, because the server doesn't send them. */
export const bucksPacks: Offer[] = packsForBucks.map(([trades, bucks]) => ({
  id: `${trades} for ${bucks} bucks`,
  sku: '',
  kind: 'trades',
  name: `${trades} trades`,
  count: trades,
  price: 0,
  dollars: 0,
  fantasybucks: bucks,
}))

/** Finds trades that the member can buy by their id: a pack, single trades, or a pack for Fantasy Bucks. */
export function findTrades(offers: Offers | undefined, id: string): Offer | undefined {
  const balance = useLoginService().getMember()?.fantasybucks ?? 0
  const forBucks = bucksPacks.filter(({ fantasybucks }) => fantasybucks <= balance)
  return [...(offers?.packs ?? []), offers?.single, ...forBucks].find((offer) => offer?.id === id)
}

/**
 * True if the screen should list packs for Fantasy Bucks: from 3,001 Fantasy Bucks on, or from the price of the
 * smallest pack if the screen sells nothing for money (`sells` is false).
 */
export const showsBucks = (balance: number, sells: boolean): boolean =>
  balance > 3000 && (sells || balance >= bucksPacks[0]!.fantasybucks)

/**
 * Returns the packages, add-ons and trades that this device can sell. Those that cost no money are always included.
 */
export function offersFor(kind: OrderKind, terms: Terms): Offers {
  const payment = usePaymentService()
  const hasPass = useLoginService().getMember()?.seasonpass
  const sellsPackages = kind === 'upgrade' || kind === 'team'
  const canUsePass = hasUnusedPass()

  const read = (records: PackageRecord[] | undefined, letter: 'R' | 'A' | 'T') =>
    list(records).flatMap((record) => readOffer(record, letter) ?? [])

  function readOffer(record: PackageRecord, letter: 'R' | 'A' | 'T'): Offer | undefined {
    const trades = letter === 'T' ? count(record.package, NaN) : undefined
    const sku = skuOf(record, letter, trades)
    const isPass = String(record.id).startsWith('-') || flag(record.seasonpass)
    if (flag(record.canceled) || record.id === 'seasonpass' || (isPass && hasPass)) return undefined

    const product = payment.getProduct(sku)
    const price = priceOf(kind, record, product || undefined)
    if (!price) return undefined
    return {
      id: String(record.id ?? sku),
      sku,
      kind: letter === 'T' ? 'trades' : letter === 'A' ? 'addon' : 'package',
      name: (product && product.productId && product.name) || record.name || '',
      title: record.title,
      description: record.description,
      code: record.code,
      count: trades,
      fantasybucks: count(record.fantasybucks),
      isPass,
      ...price,
    }
  }

  const trades = read(terms.trades, 'T')
  const single = trades.find(({ count }) => count === 1)
  let packages = read(terms.packages, 'R')
  // The server may list two packages with the same id. Keep the last one.
  if (kind === 'upgrade') packages = [...new Map(packages.map((offer) => [offer.id, offer])).values()]
  if (kind === 'team' && canUsePass) packages = packages.filter(({ code }) => code !== 'B')
  if (sellsPackages && canUsePass) packages.unshift(passOffer)

  const listsSingle = list(terms.trades).some((record) => count(record.package) === 1)
  const sellsSingle = !!payment.getProduct('T0001')
  return {
    packages,
    addons: read(terms.addons, 'A'),
    packs: trades.filter(({ count }) => count !== 1),
    single: sellsPackages ? undefined : single,
    isCart: {
      trades: true,
      packs: !!single || !paysAtOwnStore(),
      upgrade: !listsSingle || sellsSingle,
      team: payment.getAvailable().length > 0 && (!listsSingle || sellsSingle),
    }[kind],
  }
}

/** True if the member has a season pass that no team uses yet. */
export function hasUnusedPass(): boolean {
  const { seasonpass, teams } = useLoginService().getMember() ?? {}
  // If the game has refused the name of a new team, the member has no such team yet. But the pass is used.
  const { paidTeam } = useOrderBook()
  const isUsed = teams?.some((team) => team.seasonpass) || (paidTeam && usesPass(paidTeam))
  return !!seasonpass && !!teams && !isUsed
}

/**
 * The entry in the list of packages that uses the member's season pass. It is offered while no team uses the pass.
 */
const passOffer: Offer = {
  id: 'seasonpass',
  sku: '',
  kind: 'package',
  name: 'Use my "Season Pass" subscription',
  code: 'C',
  price: 0,
  dollars: 0,
  fantasybucks: 0,
}

function skuOf({ id, sku }: PackageRecord, letter: 'R' | 'A' | 'T', trades?: number): string {
  if (trades !== undefined && !Number.isNaN(trades)) return skuFor('T', trades)
  if (sku) return sku
  const number = /^-?(\d+)$/.exec(String(id))?.[1]
  return number ? skuFor(letter, number) : String(id ?? '')
}

function paysAtOwnStore(): boolean {
  const ways = usePaymentService().getAvailable()
  const { inApp, source } = useSettingsService()
  return inApp && ways.length === 1 && ways[0] === source
}

type Price = Pick<Offer, 'price' | 'dollars' | 'currency' | 'original'>

/**
 * Returns the price in the phone's store, or the game's own price for payment by card. Returns `undefined` if this
 * device can't sell the product.
 */
function priceOf(kind: OrderKind, record: PackageRecord, product?: Product): Price | undefined {
  const asked = amount(record.price, NaN)
  const given = amount(record.original, NaN)
  const isFree = [undefined, null, ''].includes(record.price as string) || asked === 0
  // `productId` is set only if the phone's store sells this product.
  if (product?.productId && product.price !== undefined) {
    const { price, currency, original } = product
    if (currency) return { price, currency, dollars: original }
    const takesList = kind === 'trades' || kind === 'packs' ? Number.isNaN(given) : !Number.isNaN(given)
    const former = takesList || kind === 'upgrade' ? original : given
    return { price, dollars: price, original: worthShowing(former, price) }
  }
  if (isFree || (kind === 'team' && asked < 0)) return { price: 0, dollars: 0 }
  if (!product || !(asked > 0)) return undefined
  const named = amount(/\$(\d[\d,]*(?:\.\d\d)?)\b/.exec(product.name)?.[1]?.replaceAll(',', ''), NaN)
  const former = [given, named, kind === 'upgrade' ? product.original : NaN].find((one) => !Number.isNaN(one))
  return { price: asked, dollars: asked, original: worthShowing(former, asked) }
}

/** Returns the former price of an offer if members should see it: only if it was more than $1 higher. */
const worthShowing = (former: number | undefined, price: number) =>
  former !== undefined && former > price + 1 ? former : undefined
