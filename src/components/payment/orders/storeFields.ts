import type { Params } from '@/app/HttpService'
import { cents, count, list } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { numberInSku } from '@/components/payment/catalogue'
import type { Order, Purchase, Sale } from '@/components/payment/types'

/** The game saves only the first 39 characters of the payment id from a phone's store. */
const KEPT = 39
export const shortCharge = ({ transaction }: Purchase): string => transaction.slice(0, KEPT)

/**
 * Returns the request fields that report purchases from a phone's store. If a purchase is reported twice, the game
 * counts it only once.
 */
export function storeFields(purchases: Purchase[], store = purchases[0]?.source): Params {
  if (!purchases.length) return {}
  const { id, source } = useSettingsService()
  const amounts = purchases.map((one) => [one.id, `${cents(one.price * one.quantity)}|${shortCharge(one)}`])
  return {
    ...Object.fromEntries(amounts),
    receipt: purchases.map((one) => `${one.id}|${one.receipt}`).join(','),
    pmtmethod: 6,
    payment: 'appstore',
    source: store,
    platform: `${id}.${source}`,
    mode: purchases.some(({ sandbox }) => sandbox) ? 'development' : undefined,
  }
}

/**
 * True if this sale contains a purchase from a phone's store. A sale alone proves nothing: the game may have returned an
 * earlier one.
 */
export function contains({ items }: Sale, { id, quantity }: Purchase): boolean {
  return list(items).some(
    (item) =>
      // Only the item's own id is certain to be there: "100070" for R100070, "-100048" for R100048.
      (item.sku ? item.sku === id : String(item.id).replace('-', '') === numberInSku(id)) &&
      count(item.quantity, 1) >= quantity,
  )
}

/**
 * Returns the request fields for trades bought in a phone's store. They replace the number that the member has
 * chosen, because the store may have sold fewer.
 */
export function soldTrades({ kind, fields }: Order, purchases: Purchase[]): Params {
  const trades = purchases.find(({ id }) => id.startsWith('T'))
  if (!trades) return {}
  const count = numberInSku(trades.id)
  const singles = fields.paidtrades && count === '1' ? { paidtrades: trades.quantity } : {}
  if (kind === 'trades') return { howpay: count, ...singles }
  return kind === 'team' ? { numTrades: count } : singles
}
