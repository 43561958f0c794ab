import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { DAY, HOUR } from '@/app/clock/calendar'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import type { Buyer, Order, Purchase } from '@/components/payment/types'
import type { OpenOrder } from './openOrder'

/** The app has asked a store to sell something. The store may answer after days, and to a later start of the app. */
interface StoreRequest extends Buyer {
  id: string
  source: string
  since: number
  /** "waiting": somebody has to approve the purchase. Missing if the app ended before the store answered. */
  answer?: 'waiting' | 'failed'
}

/** No store approves a purchase later than that. */
const LATEST_APPROVAL = 7 * DAY

/**
 * Keeps on the device what must survive a crash: orders without a known outcome, and purchases from stores that the
 * game doesn't know yet.
 */
export const useOrderBook = defineStore('OrderBook', () => {
  const cache = useCacheService()
  const store = openStore('orders')
  /** True from the tap to the outcome of an order. No other order is paid or settled meanwhile. */
  const busy = ref(false)

  // ------------------------------------------------------------- orders

  /** At most one for each member and kind of order. */
  const orders = shallowRef(cache.get<OpenOrder[]>(store, 'orders', []))
  const fromEarlierRun = new Set(orders.value)

  function setOrders(now: OpenOrder[]): void {
    orders.value = now
    cache.set(store, 'orders', now)
  }

  const othersThan = (order: OpenOrder) =>
    orders.value.filter(({ kind, member }) => kind !== order.kind || member !== order.member)
  const write = (order: OpenOrder) => setOrders([...othersThan(order), order])
  const close = (order: OpenOrder) => setOrders(othersThan(order))

  /** The unfinished orders of this buyer. The visitor who ordered a team may have signed in since. */
  const openOrders = ({ kind, member, email }: Pick<Order, 'kind' | 'member' | 'email'>): OpenOrder[] =>
    orders.value.filter(
      (order) =>
        (order.member === member || (!order.member && kind === 'team')) &&
        (!order.toldOthers || order.email === email),
    )

  /** Orders of an earlier run of the app: no screen waits for their outcome. */
  const abandonedOrders = (): OpenOrder[] =>
    orders.value.filter(
      (order) => fromEarlierRun.has(order) && !order.paid && (order.member ?? memberId()) === memberId(),
    )

  /** The order stays open, but is no longer looked up in this run. */
  const keepForNextTry = (order: OpenOrder) => void fromEarlierRun.delete(order)

  /** The member has paid for a team that isn't signed up yet, since the game refused its name. */
  const hasPaidTeam = computed(() => orders.value.some(({ paid, member }) => paid && member === memberId()))

  /** When the reservation of a purchase ends, by the store's number of the charge. */
  const reserved = new Map<string, number>()

  /** After an order that came to nothing: keeps its purchases for the next try, which buys only what is missing. */
  function reserve(purchases: Purchase[] = []): void {
    for (const { transaction } of purchases) reserved.set(transaction, Date.now() + HOUR)
  }

  const release = (purchases: Purchase[]): void =>
    purchases.forEach(({ transaction }) => reserved.delete(transaction))

  /** An open order pays with this purchase, or the next try will. */
  const isInOrder = ({ transaction }: Purchase): boolean =>
    (reserved.get(transaction) ?? 0) > Date.now() ||
    orders.value.some(({ purchases }) => purchases?.some((one) => one.transaction === transaction))

  // ------------------------------------------------------------- requests to stores

  // Devices hold the list under this name.
  let requests = cache.get<StoreRequest[]>(store, 'wishes', [])

  function setRequests(now: StoreRequest[]): void {
    requests = now
    cache.set(store, 'wishes', now)
  }

  /**
   * Call this before a store is asked to sell something, and the returned function with the store's answer. After a
   * failure the store may have charged all the same.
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

  /** The store may still charge this buyer for an earlier request. */
  const isAwaited = (id: string, source: string, { member, team }: Buyer): boolean =>
    requests.some(
      (one) =>
        one.answer !== 'failed' &&
        isRecent(one) &&
        one.id === id &&
        one.source === source &&
        one.member === member &&
        one.team === team,
    )

  // ------------------------------------------------------------- purchases

  const purchases = ref(cache.get<Purchase[]>(store, 'purchases', []))

  function setPurchases(now: Purchase[]): void {
    purchases.value = now
    cache.set(store, 'purchases', now)
  }

  /** Adds for whom it was bought. Stores report a charge several times: its buyer stays the same. */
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
    // Without a running order, the member last read that the purchase came to nothing.
    if (!busy.value && member === memberId()) $flash.success(`Purchase approved: ${purchase.name}`)
    return { ...purchase, member, team, ...(team === undefined && { isForNewTeam: true }) }
  }

  function add(purchase: Purchase): Purchase {
    const added = withBuyer(purchase)
    setPurchases([...purchases.value.filter((one) => !isSame(one, purchase)), added])
    return added
  }

  /** The game knows these purchases. They stay in the list until the store has finished them. */
  const markRecorded = (recorded: Purchase[]): void =>
    setPurchases(
      purchases.value.map((one) =>
        recorded.some((other) => isSame(one, other)) ? { ...one, recorded: true } : one,
      ),
    )

  const remove = (purchase: Pick<Purchase, 'source' | 'transaction'>) =>
    setPurchases(purchases.value.filter((one) => !isSame(one, purchase)))

  /** Takes over a store's full list of unfinished purchases. Those missing there were finished or refunded. */
  const takeList = (source: string, sold: Purchase[]) =>
    setPurchases([...purchases.value.filter((one) => one.source !== source), ...sold.map(withBuyer)])

  /** Without the purchases of other members on this phone. */
  const own = (): Purchase[] =>
    purchases.value.filter(({ member }) => member === undefined || member === memberId())

  return {
    busy,
    openOrders,
    abandonedOrders,
    keepForNextTry,
    hasPaidTeam,
    write,
    close,
    reserve,
    release,
    isInOrder,
    noteRequest,
    isAwaited,
    own,
    add,
    markRecorded,
    remove,
    takeList,
  }
})

/** The signed-in member's id as text. */
export function memberId(): string | undefined {
  const id = useLoginService().getMember()?.id
  return id === undefined ? undefined : String(id)
}

const isSame = (a: Pick<Purchase, 'source' | 'transaction'>, b: Pick<Purchase, 'source' | 'transaction'>) =>
  a.source === b.source && a.transaction === b.transaction
