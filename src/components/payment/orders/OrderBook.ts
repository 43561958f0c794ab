import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { DAY, HOUR } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import type { Buyer, Order, Purchase } from '@/components/payment/types'
import { isUpgrade, type OpenOrder } from './openOrder'

/**
 * A product that the app has asked the phone's store to sell. The store may answer days later, even after a restart
 * of the app.
 */
interface StoreRequest extends Buyer {
  id: string
  source: string
  since: number
  /**
   * "waiting": somebody, such as a parent, has to approve the purchase. Missing if the app was closed before the
   * store answered.
   */
  answer?: 'waiting' | 'failed'
}

/** After this time, the phones' stores drop a purchase that nobody has approved. */
const LATEST_APPROVAL = 7 * DAY

/**
 * Remembers unfinished orders and purchases on this device, so that nothing is lost or paid twice if the app crashes.
 * Purchases come from the phone's store; they stay here until the game has recorded them.
 */
export const useOrderBook = defineStore('OrderBook', () => {
  const cache = useCacheService()
  const store = openStore('orders')
  /** True while an order is running. No other order can be paid or checked meanwhile. */
  const busy = ref(false)

  // ------------------------------------------------------------- orders

  /** The orders that were sent but aren't finished. Each has its own transaction number. */
  const orders = shallowRef(
    // Older versions of the app also saved orders that were never sent.
    cache.get<OpenOrder[]>(store, 'orders', []).filter(({ sent }) => sent),
  )
  /** Orders from before the last restart or sign-out. */
  const old = new Set(orders.value)

  function setOrders(now: OpenOrder[]): void {
    orders.value = now
    cache.set(store, 'orders', now)
  }

  const othersThan = (order: OpenOrder) =>
    orders.value.filter(
      ({ kind, member, transaction }) =>
        kind !== order.kind || member !== order.member || transaction !== order.transaction,
    )
  const write = (order: OpenOrder) => setOrders([...othersThan(order), order])
  const close = (order: OpenOrder) => setOrders(othersThan(order))

  /** The unfinished orders of this buyer. For a new team, these include orders that were made before signing in. */
  const openOrders = ({ kind, member, email }: Pick<Order, 'kind' | 'member' | 'email'>): OpenOrder[] =>
    orders.value.filter(
      (order) =>
        (order.member === member || (!order.member && kind === 'team')) &&
        (!order.toldOthers || order.email === email),
    )

  /** The signed-in member's unfinished orders for which no screen is waiting. The app asks what became of them. */
  const abandonedOrders = (): OpenOrder[] =>
    orders.value.filter(
      (order) =>
        (old.has(order) || isUpgrade(order)) && !order.paid && (order.member ?? memberId()) === memberId(),
    )

  /** Keeps an unfinished order, but the app doesn't ask the game about it again until the next restart or sign-in. */
  const keepForNextTry = (order: OpenOrder) => void old.delete(order)

  /** The order for a new team that is paid for, although the game has refused its name. It only needs another one. */
  const paidTeam = computed(() => orders.value.find(({ paid, member }) => paid && member === memberId()))

  /**
   * Purchases of a failed order, kept for its next try. The keys are the store's payment ids, the values the times
   * (ms) until which they are kept.
   */
  const reserved = new Map<string, number>()

  /**
   * Call this after an order has failed. It keeps the order's purchases for the next try, so that the member buys
   * only what is missing.
   */
  function reserve(purchases: Purchase[] = []): void {
    for (const { transaction } of purchases) reserved.set(transaction, Date.now() + HOUR)
  }

  // The member won't try again on the same screen. When they are back, the app settles what they have left.
  listen('event:logout', () => {
    orders.value.forEach((order) => old.add(order))
    reserved.clear()
  })

  const release = (purchases: Purchase[]): void =>
    purchases.forEach(({ transaction }) => reserved.delete(transaction))

  /** True if this purchase pays for an unfinished order, or is reserved for the next try. */
  const isInOrder = ({ transaction }: Purchase): boolean =>
    (reserved.get(transaction) ?? 0) > Date.now() ||
    orders.value.some(({ purchases }) => purchases?.some((one) => one.transaction === transaction))

  // ------------------------------------------------------------- requests to stores

  // Keep the old name "wishes": devices have saved this list under it.
  let requests = cache.get<StoreRequest[]>(store, 'wishes', [])

  function setRequests(now: StoreRequest[]): void {
    requests = now
    cache.set(store, 'wishes', now)
  }

  /**
   * Call this before asking the store to sell something. Then call the returned function with the store's answer.
   * Even if the answer is "failed", the store may have charged the member.
   */
  function noteRequest(request: Omit<StoreRequest, 'since'>): (answer: string) => void {
    const made: StoreRequest = { ...request, since: Date.now() }
    setRequests([made, ...requests.filter(isRecent)])
    return (answer) => {
      const others = requests.filter((one) => one !== made)
      const isOpen = answer === 'waiting' || answer === 'failed'
      setRequests(isOpen ? [{ ...made, answer }, ...others] : others)
    }
  }

  const isRecent = ({ since }: StoreRequest) => since > Date.now() - LATEST_APPROVAL

  /**
   * True if the phone's store may still approve an earlier purchase of this product, and charge the buyer. Without
   * `buyer`, anybody's purchase counts.
   */
  const isAwaited = (id: string, source: string, buyer?: Buyer): boolean =>
    requests.some(
      (one) =>
        one.answer !== 'failed' &&
        isRecent(one) &&
        one.id === id &&
        one.source === source &&
        // Trades belong to the member, whichever team they were ordered for.
        (!buyer || (one.member === buyer.member && (id.startsWith('T') || one.team === buyer.team))),
    )

  // ------------------------------------------------------------- purchases

  const purchases = ref(cache.get<Purchase[]>(store, 'purchases', []))

  function setPurchases(now: Purchase[]): void {
    purchases.value = now
    cache.set(store, 'purchases', now)
  }

  /** Adds the member and the team for whom the product was bought. The phone's store doesn't know the team. */
  function withBuyer(purchase: Purchase): Purchase {
    const known = purchases.value.find((one) => isSame(one, purchase))
    if (known) return { ...known, ...purchase }
    const request = requests.find(
      ({ id, source, member }) =>
        id === purchase.id && source === purchase.source && (!purchase.member || member === purchase.member),
    )
    if (!request) return purchase
    setRequests(requests.filter((one) => one !== request))
    const { member, team } = request
    // The app told the member that this purchase wasn't approved yet. Now it is, so tell them.
    if (!busy.value && member === memberId()) tellApproved(purchase)
    return { ...purchase, member, team, ...(team === undefined && { isForNewTeam: true }) }
  }

  function add(purchase: Purchase): Purchase {
    const added = withBuyer(purchase)
    setPurchases([...purchases.value.filter((one) => !isSame(one, purchase)), added])
    return added
  }

  const mark = (marked: Purchase[], facts: Partial<Purchase>): void =>
    setPurchases(
      purchases.value.map((one) => (marked.some((other) => isSame(one, other)) ? { ...one, ...facts } : one)),
    )

  /**
   * Marks purchases that the game has recorded. They stay in the list until the phone's store knows it, too. Never do this
   * because there is a sale: it may be for something else.
   */
  const markRecorded = (purchases: Purchase[], recorded = true): void => mark(purchases, { recorded })
  const markOffered = (purchase: Purchase): void => mark([purchase], { isOffered: true })
  /** Saves which team gets the purchase, as if it had been bought for this team. */
  const assign = (purchase: Purchase, team: string): void => mark([purchase], { team })

  const remove = (purchase: Pick<Purchase, 'source' | 'transaction'>) =>
    setPurchases(purchases.value.filter((one) => !isSame(one, purchase)))

  /**
   * Replaces the saved purchases from a phone's store with the store's own list. Purchases that are missing there
   * were finished or refunded.
   */
  const takeList = (source: string, sold: Purchase[]) =>
    setPurchases([...purchases.value.filter((one) => one.source !== source), ...sold.map(withBuyer)])

  const isOwn = ({ member }: Purchase) => member === undefined || member === memberId()
  /** The signed-in member's purchases, without those of others who use the same phone. */
  const own = (): Purchase[] => purchases.value.filter(isOwn)
  /** The purchases of other members who use the same phone. */
  const others = (): Purchase[] => purchases.value.filter((one) => !isOwn(one))

  return {
    busy,
    openOrders,
    abandonedOrders,
    keepForNextTry,
    paidTeam,
    write,
    close,
    reserve,
    release,
    isInOrder,
    noteRequest,
    isAwaited,
    own,
    others,
    add,
    markRecorded,
    markOffered,
    assign,
    remove,
    takeList,
  }
})

/** Tells the member that they have got something for which no screen is waiting any more. */
export const tellApproved = ({ name }: Purchase): void => $flash.keep('success', `Purchase approved: ${name}`)

/** Id of the signed-in member, as a text. */
export function memberId(): string | undefined {
  const id = useLoginService().getMember()?.id
  return id === undefined ? undefined : String(id)
}

const isSame = (a: Pick<Purchase, 'source' | 'transaction'>, b: Pick<Purchase, 'source' | 'transaction'>) =>
  a.source === b.source && a.transaction === b.transaction
