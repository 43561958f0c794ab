import { logger } from '@/app/logger'
import { $flash } from '@/components/flash'
import { ask } from '@/components/layout/popup'
import { canUse } from '@/components/payment/catalogue'
import { own, type OwnText } from '@/components/markup/ownText'
import type { OpenOrder } from '@/components/payment/orders/openOrder'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import type { OrderItem, Purchase } from '@/components/payment/types'
import type { OwnStore } from './createOwnStore'

const log = logger('CheckoutService')

const reasons = {
  waiting: 'Not approved yet',
  canceled: 'Purchase canceled',
  unavailable: 'Product unavailable',
  owned: 'Already owned',
  failed: 'Payment failed',
}

/** If the store can't be reached, the app may still learn of an approved purchase in another way. */
const loadPurchases = (store: OwnStore): Promise<void> =>
  store.refresh().catch((reason) => log.warn('No list of purchases:', reason))

/** Tells the member why the phone's store hasn't sold an item. */
function problemWith({ id, title }: OrderItem, answer: keyof typeof reasons, store: OwnStore): string {
  const { own, others, isAwaited } = useOrderBook()
  const isSame = (purchase: Purchase) => purchase.id === id && purchase.source === store.name
  // Google calls a product "owned" until its last purchase is finished, even if that one isn't approved yet or another
  // member has made it.
  if (answer === 'owned' && !own().some(isSame)) {
    if (others().some(isSame))
      return `Another member has bought "${title}" with the same store account. Ask them to sign in here and use it. Then you can buy it, too.`
    if (isAwaited(id, store.name)) return `${reasons.waiting}: ${title}`
  }
  return `${reasons[answer]}: ${title}`
}

/**
 * Buys the items of an order in the phone's store, except those that were bought earlier. Returns true if the store
 * charged the member now. Returns `undefined` if an item couldn't be bought: the member has seen a notice, and the
 * other items are kept for the next try.
 */
export async function buyAtStore(store: OwnStore, order: OpenOrder): Promise<boolean | undefined> {
  await store.knowPurchases()
  const purchases = (order.purchases ??= [])
  const problems = new Map<OrderItem, string>()
  let hasCharged = false
  for (const item of order.items) {
    if (purchases.some(({ id }) => id === item.id)) continue
    const earlier = await boughtBefore(store, item, order)
    const answer = earlier ?? (await buy(store, item, order))
    if (typeof answer === 'string') problems.set(item, problemWith(item, answer, store))
    else purchases.push(answer)
    // Keep the earlier purchase for the next try. Otherwise the app would hand it over in the background, and the next
    // tap would buy the product again.
    if (answer === 'owned') purchases.push(...purchasesFor({ ...order, items: [item] }))
    hasCharged ||= !earlier
  }
  if (!problems.size) return hasCharged
  const sold = order.items.filter((item) => !problems.has(item))
  $flash([
    ...[...problems.values()].map((text) => ({ level: 'error', text }) as const),
    ...sold.map(({ title }) => ({ level: 'info', text: `Your payment for "${title}" stands.` }) as const),
  ])
  return undefined
}

async function boughtBefore(
  store: OwnStore,
  { id }: OrderItem,
  order: OpenOrder,
): Promise<Purchase | undefined> {
  for (const purchase of purchasesOf(id, store.name)) {
    if (isFor(purchase, order)) return purchase
    try {
      // The game has already recorded this purchase, or the member has made it for another team. Finish it, because the
      // store may not sell the product again before that. If that team can't use it any more, it pays for this order.
      if (!(await store.record(purchase))) return purchase
    } catch (reason) {
      log.warn('Still in the list:', reason)
    }
  }
  return undefined
}

const purchasesOf = (sku: string, store?: string): Purchase[] =>
  useOrderBook()
    .own()
    .filter(({ id, source }) => id === sku && source === store)

/** True if the game hasn't recorded this purchase yet, and the order's team can use it. */
const isFor = (purchase: Purchase, { team }: OpenOrder): boolean =>
  !purchase.recorded && canUse(purchase, team)

/**
 * Finds earlier purchases that pay for items of this order. Call this directly after the tap on "Pay": later, the app
 * may have used them for another team, and would buy the same things again.
 */
export const purchasesFor = (order: OpenOrder): Purchase[] =>
  order.items.flatMap(({ id }) => purchasesOf(id, order.store).find((one) => isFor(one, order)) ?? [])

const once = own`Once the purchase has been approved, tap the <strong>VERIFY</strong> button below to continue.`
const notYet = own`Sorry, your purchase hasn't been confirmed yet.<br><br>Tap the <strong>VERIFY</strong> button below to continue.`
const twice =
  'You have asked for this before, and it may still be approved. If you buy it again, you could be charged twice.'

async function buy(store: OwnStore, item: OrderItem, order: OpenOrder) {
  const before = new Set(
    useOrderBook()
      .own()
      .map(({ transaction }) => transaction),
  )
  let wasAsked = useOrderBook().isAwaited(item.id, store.name, order)
  let text: string | OwnText = wasAsked ? twice : once
  let answer = wasAsked ? 'waiting' : await store.buy(item, order)
  while (answer === 'waiting') {
    const choices: Record<string, string> = wasAsked
      ? { cancel: 'Cancel', again: 'Buy Again', verify: 'Verify' }
      : { cancel: 'Cancel', verify: 'Verify' }
    const reply = await ask({ title: 'Awaiting Confirmation', text, choices })
    await loadPurchases(store)
    const isNew = ({ id, transaction }: Purchase) => id === item.id && !before.has(transaction)
    // If the purchase has been approved by now, use it, even if the member has tapped "Cancel" or "Buy Again".
    answer = useOrderBook().own().find(isNew) ?? 'waiting'
    if (reply === 'again' && answer === 'waiting') {
      wasAsked = false
      text = once
      answer = await store.buy(item, order)
      continue
    }
    if (reply !== 'verify') break
    text = notYet
  }
  // The product was bought earlier, maybe on another phone. Load the list of purchases, so that the next try can use
  // it.
  if (answer === 'owned') await loadPurchases(store)
  return answer
}

/**
 * Finds purchases from earlier orders that the game hasn't recorded yet. The app reports them together with this
 * order.
 */
export function unreportedPurchases(order: OpenOrder, bought: Purchase[]): Purchase[] {
  const { kind, store, fields, team } = order
  if (kind === 'trades' && fields.howpay !== 'prepaid' && (!store || store === 'Web')) return []
  const named = new Set([...order.items, ...bought].map(({ id }) => id))
  // Another visitor may have bought something on this phone.
  const isOthers = ({ email }: Purchase) => !order.member && !!email && email !== order.email
  return useOrderBook()
    .own()
    .filter((purchase) => {
      const rides = purchase.id.startsWith('T') || (!!team && purchase.team === team)
      if (!rides || purchase.recorded || isOthers(purchase) || named.has(purchase.id)) return false
      // The request to the game can name each product only once.
      named.add(purchase.id)
      return true
    })
}
