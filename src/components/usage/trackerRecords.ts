/*
 * Turns the app's records into the forms that trackers take. Texts in views and event data pass
 * through `safe`, which cuts the query off addresses and masks the result. A view is either a page
 * or a screen: `viewedPage` returns nothing if there is no address, and the caller then tries
 * `viewedScreen`. Two functions have side effects: `viewedPage` can move the referrer history, and
 * `toOrder` changes the sale it is given.
 */
import { maskedText, withoutQuery } from '@/app/masking'
import { amount, count, isRecord, list } from '@/app/readers'
import { gameTitle } from '@/components/usage/trackers/appFacts'
import type { Order, ViewedPage, ViewedScreen } from '@/components/usage/trackers/Tracker'
import type { EventData, PageView, Sale } from './analyticsRecords'

/** Prepares records for sending: complete addresses, numbers for amounts, no secrets. */

const isAddress = (text: unknown): text is string => typeof text === 'string' && /^(\/|https?:)/.test(text)

/** Queries may hold the member's token. */
const safe = (text: string) => maskedText(isAddress(text) ? withoutQuery(text) : text)

/**
 * Fields that aren't texts are left out. With the prefix "page" and without "location", `{
 * location: '/x/', title: 'Scores', week: 3 }` becomes `{ page_title: 'Scores' }`.
 */
function textFields(record: Record<string, unknown>, prefix: string, except: string): Record<string, string> {
  const texts = Object.entries(record).filter(([name, value]) => name !== except && typeof value === 'string')
  return Object.fromEntries(texts.map(([name, value]) => [`${prefix}_${name}`, safe(value as string)]))
}

interface Site {
  appname: string
  id: string
  baseUrl: string
  /** Remembers the current page and returns the one before it. */
  setReferrer(page: string): string | null
}

/** Returns `undefined` for a view without an address, which is recorded as a screen. */
export function viewedPage(view: PageView | string, site: Site): ViewedPage | undefined {
  const record = typeof view === 'string' ? { location: view } : view
  if (!isAddress(record.location)) return undefined
  const complete = (address: string) => (address.startsWith('/') ? site.baseUrl + address : address)

  const address = complete(safe(record.location))
  const { page_title: title, page_referrer: given, ...others } = textFields(record, 'page', 'location')
  // A title that already names the app isn't extended, so the name doesn't appear twice.
  const named = title?.includes(site.appname) || title?.includes('Qorvanta')
  // A given referrer wins, and the history then stays as it is.
  const referrer = given ? complete(given) : site.setReferrer(address)
  return {
    address,
    parameters: {
      page_location: address,
      ...others,
      ...(title && { page_title: named ? title : `${title} - ${site.appname}${gameTitle(site.id)}` }),
      ...(referrer && referrer !== address && { page_referrer: referrer }),
    },
  }
}

export function viewedScreen(view: PageView | string): ViewedScreen | undefined {
  const record = typeof view === 'string' ? { title: view } : view
  if (!record.title) return undefined
  return { name: safe(record.title), parameters: textFields(record, 'screen', 'title') }
}

export function withoutSecrets(data: unknown): EventData {
  // An event without data is sent with an empty record.
  if (!isRecord(data)) return {}
  return Object.fromEntries(
    Object.entries(data).map(([name, value]) => [name, typeof value === 'string' ? safe(value) : value]),
  )
}

/** Converts the sale's amounts to numbers in place, since screens continue to show the same record. */
export function toOrder(sale: Sale): Order {
  sale.total = amount(sale.total)
  // A single item becomes a list of one. The list is stored in the sale as well, so the loop
  // changes the sale's own items.
  const items = (sale.items = list(sale.items))
  for (const item of items) {
    item.price = amount(item.price)
    item.quantity = count(item.quantity, 1)
  }
  // Items without an id are missing from the order but stay in the sale. The id stands in for a
  // missing `sku`.
  return {
    id: sale.id,
    total: sale.total,
    promo: sale.promo,
    items: items.flatMap(({ id, sku, name, category, price, quantity }) =>
      id ? { sku: sku || id, name, category, price: Number(price), quantity: Number(quantity) } : [],
    ),
  }
}
