import { defineStore } from 'pinia'
import { ref } from 'vue'
import { DAY, HOUR } from '@/app/clock/calendar'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import type { Buyer, Order, Purchase } from '@/components/payment/types'
import type { OpenOrder } from './openOrder'

/** A store was asked to sell it. The answer may come after days, or to another start of the app. */
interface Wish extends Buyer {
  id: string
  source: string
  since: number
  /** Somebody has to approve it first. */
  waits?: boolean
}

/** Nobody approves a purchase later than that. */
const PATIENCE = 7 * DAY

/**
 * What must outlive a dead battery: the orders that are on their way, and what stores have sold and the game doesn't
 * know yet.
 */
export const useOrderBook = defineStore('OrderBook', () => {
  const cache = useCacheService()
  const store = openStore('orders')
  /** From the tap to the outcome. Nothing else is paid or settled meanwhile. */
  const busy = ref(false)

  // ------------------------------------------------------------- orders

  let orders = cache.get<OpenOrder[]>(store, 'orders', [])
  /** From an earlier run of the app: their screens are gone, and nobody taps again. */
  const left = new Set(orders)

  function setOrders(now: OpenOrder[]): void {
    orders = now
    cache.set(store, 'orders', now)
  }

  const othersThan = (order: OpenOrder) =>
    orders.filter(({ kind, member }) => kind !== order.kind || member !== order.member)
  const write = (order: OpenOrder) => setOrders([...othersThan(order), order])
  const close = (order: OpenOrder) => setOrders(othersThan(order))

  /** What this buyer has left open. Who was a visitor may have become a member meanwhile. */
  const openOrders = ({ kind, member }: Order): OpenOrder[] =>
    orders.filter((order) => order.member === member || (!order.member && kind === 'team'))

  const abandonedOrders = (): OpenOrder[] =>
    orders.filter((order) => left.has(order) && !order.paid && (order.member ?? memberId()) === memberId())

  /** Until when a purchase waits for the member's next tap, by the store's number. */
  const reserved = new Map<string, number>()

  /** The order came to nothing. What was bought for it is there for another try, which buys only the rest. */
  function reserve(purchases: Purchase[] = []): void {
    for (const { transaction } of purchases) reserved.set(transaction, Date.now() + HOUR)
  }

  /** The next try has come, and tells the game of them. */
  const release = (purchases: Purchase[]): void =>
    purchases.forEach(({ transaction }) => reserved.delete(transaction))

  /** An order pays with it, or will when the member taps again. */
  const isInOrder = ({ transaction }: Purchase): boolean =>
    (reserved.get(transaction) ?? 0) > Date.now() ||
    orders.some(({ purchases }) => purchases?.some((one) => one.transaction === transaction))

  // ------------------------------------------------------------- purchases

  const purchases = ref(cache.get<Purchase[]>(store, 'purchases', []))
  let wishes = cache.get<Wish[]>(store, 'wishes', [])

  function replace(now: Purchase[]): void {
    purchases.value = now
    cache.set(store, 'purchases', now)
  }

  function setWishes(now: Wish[]): void {
    wishes = now
    cache.set(store, 'wishes', now)
  }

  /** Returns what takes it back, or notes that it waits for an approval. */
  function wish(wanted: Omit<Wish, 'since'>): (waits: boolean) => void {
    const made = { ...wanted, since: Date.now() }
    setWishes([made, ...wishes.filter(({ since }) => since > made.since - PATIENCE)])
    return (waits) =>
      setWishes(wishes.flatMap((one) => (one !== made ? one : waits ? { ...made, waits } : [])))
  }

  /** The store may still charge for an earlier try. */
  const isAwaited = (id: string, source: string, { member, team }: Buyer): boolean =>
    wishes.some(
      (one) =>
        one.waits &&
        one.since > Date.now() - PATIENCE &&
        one.id === id &&
        one.source === source &&
        one.member === member &&
        one.team === team,
    )

  /** For whom this was bought. A charge keeps its buyer however often the store tells of it. */
  function claim(purchase: Purchase): Purchase {
    const held = purchases.value.find((one) => isSame(one, purchase))
    if (held) return { ...held, ...purchase }
    const wanted = wishes.find(
      ({ id, source, member }) =>
        id === purchase.id && source === purchase.source && (!purchase.member || member === purchase.member),
    )
    if (!wanted) return purchase
    setWishes(wishes.filter((one) => one !== wanted))
    const { member, team } = wanted
    // The last that was said of it is that it came to nothing, if the app has lived to say so.
    if (!busy.value && member === memberId()) $flash.success(`Purchase approved: ${purchase.name}`)
    return { ...purchase, member, team }
  }

  function add(purchase: Purchase): Purchase {
    const claimed = claim(purchase)
    replace([...purchases.value.filter((one) => !isSame(one, purchase)), claimed])
    return claimed
  }

  /** The game has this. It stays in the list until the store has taken note. */
  const markRecorded = (recorded: Purchase[]): void =>
    replace(
      purchases.value.map((one) =>
        recorded.some((other) => isSame(one, other)) ? { ...one, recorded: true } : one,
      ),
    )

  const remove = (purchase: Pick<Purchase, 'source' | 'transaction'>) =>
    replace(purchases.value.filter((one) => !isSame(one, purchase)))

  /** All that this store has sold and not finished: what isn't there any more was finished, or given back. */
  const takeList = (source: string, sold: Purchase[]) =>
    replace([...purchases.value.filter((one) => one.source !== source), ...sold.map(claim)])

  /** Nobody sees what another member has bought on this phone. */
  const own = (): Purchase[] =>
    purchases.value.filter(({ member }) => member === undefined || member === memberId())

  return {
    busy,
    openOrders,
    abandonedOrders,
    write,
    close,
    reserve,
    release,
    isInOrder,
    own,
    wish,
    isAwaited,
    add,
    markRecorded,
    remove,
    takeList,
  }
})

/** Of whoever is signed in, as a text. */
export function memberId(): string | undefined {
  const id = useLoginService().getMember()?.id
  return id === undefined ? undefined : String(id)
}

const isSame = (a: Pick<Purchase, 'source' | 'transaction'>, b: Pick<Purchase, 'source' | 'transaction'>) =>
  a.source === b.source && a.transaction === b.transaction
