import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { DAY, HOUR } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import type { Order, Purchase, Recipient } from '@/components/payment/types'
import { emailOf, isUpgrade, type OpenOrder } from './openOrder'

/**
 * A product that the app has asked the phone's store to sell. The store may answer days later, even after a restart
 * of the app.
 */
interface StoreRequest extends Recipient {
  id: string
  source: string
  since: number
  /**
   * "waiting": somebody, such as a parent, has to approve the purchase. Missing if the app was closed before the
   * store answered.
   */
  answer?: 'waiting' | 'failed'
}

/** The notice if an order can't be kept on this device. Without it, a lost reply could make the member pay twice. */
export const NO_ROOM = 'Nothing was charged: this device has no storage left. Free some, then try again.'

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

  /**
   * A list on this device. Another tab may change it, too. So each change begins with the stored list, not with the one in
   * memory.
   */
  function storedList<T>(name: string, read = (all: T[]) => all) {
    const load = () => read(cache.get<T[]>(store, name, []))
    const list = shallowRef(load())
    /** False if the last change couldn't be stored. Then only the list in memory is complete. */
    let isStored = true
    window.addEventListener('storage', () => isStored && (list.value = load()))
    /** Returns false if the device can't store the change. */
    function change(edit: (now: T[]) => T[]): boolean {
      list.value = edit(isStored ? load() : list.value)
      return (isStored = cache.set(store, name, list.value))
    }
    return { all: () => list.value, change }
  }

  // ------------------------------------------------------------- orders

  /** The orders that were sent but aren't finished. Each has its own transaction number. */
  const orders = storedList<OpenOrder>('orders', (all: (OpenOrder & { paid?: boolean })[]) =>
    // Older versions of the app also saved orders that were never sent, and called `lacksOnlyName` "paid".
    all
      .filter(({ sent }) => sent)
      .map(({ paid, ...order }) => (paid ? { ...order, lacksOnlyName: true } : order)),
  )
  const keyOf = ({ kind, member, transaction }: OpenOrder) => JSON.stringify([kind, member, transaction])
  const without = (order: OpenOrder, all: OpenOrder[]) => all.filter((one) => keyOf(one) !== keyOf(order))
  /** The keys of orders from before the last restart or sign-out. */
  const old = new Set(orders.all().map(keyOf))

  /** Orders that this tab has sent. Another tab may have settled them, and have told the member only there. */
  const sentHere = new Map<string, OpenOrder>()

  const replace = (order: OpenOrder) => orders.change((all) => [...without(order, all), order])

  /** Saves an order that was sent or tried again. Returns false if the device can't store it. */
  function write(order: OpenOrder): boolean {
    old.delete(keyOf(order))
    sentHere.set(keyOf(order), order)
    return replace(order)
  }
  function close(order: OpenOrder): void {
    sentHere.delete(keyOf(order))
    orders.change((all) => without(order, all))
  }

  /** Begins anew to wait until the game can't record this order any more. */
  function waitAgain(order: OpenOrder): void {
    order.sent = Date.now()
    replace(order)
  }

  /** Orders that another tab has settled. Here, the same tap again must show the receipt, not charge for a new order. */
  function settledElsewhere(): OpenOrder[] {
    const open = new Set(orders.all().map(keyOf))
    // A team that lacked only its name has got one there, so its number is used up.
    return [...sentHere.values()].filter(
      (order) => !open.has(keyOf(order)) && !order.lacksOnlyName && !order.isNameRefused,
    )
  }

  /** The unfinished orders of this buyer. For a new team, these include orders that were made before signing in. */
  const openOrders = ({ kind, member, email }: Pick<Order, 'kind' | 'member' | 'email'>): OpenOrder[] =>
    [...orders.all(), ...settledElsewhere()].filter(
      (order) =>
        (order.member === member || (!order.member && kind === 'team')) &&
        (!order.toldOthers || order.email === email),
    )

  /** The signed-in member's unfinished orders for which no screen is waiting. The app asks what became of them. */
  const abandonedOrders = (): OpenOrder[] =>
    orders
      .all()
      .filter(
        (order) =>
          (old.has(keyOf(order)) || isUpgrade(order)) &&
          !order.lacksOnlyName &&
          (order.member ?? memberId()) === memberId(),
      )
  /** False if the order is settled, or if the member has tried it again meanwhile. */
  const isAbandoned = (order: OpenOrder): boolean =>
    abandonedOrders().some((one) => keyOf(one) === keyOf(order) && one.sent === order.sent)

  /** Keeps an unfinished order, but the app doesn't ask the game about it again until the next restart or sign-in. */
  const keepForNextTry = (order: OpenOrder) => void old.delete(keyOf(order))

  /** The order for a new team that is paid for, although the game has refused its name. It only needs another one. */
  const paidTeam = computed(() =>
    orders.all().find(({ lacksOnlyName, member }) => lacksOnlyName && member === memberId()),
  )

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
    orders.all().forEach((order) => old.add(keyOf(order)))
    sentHere.clear()
    reserved.clear()
  })

  const release = (purchases: Purchase[]): void =>
    purchases.forEach(({ transaction }) => reserved.delete(transaction))

  /** True if this purchase pays for an unfinished order, or is reserved for the next try. */
  const isInOrder = ({ transaction }: Purchase): boolean =>
    (reserved.get(transaction) ?? 0) > Date.now() ||
    orders.all().some(({ purchases }) => purchases?.some((one) => one.transaction === transaction))

  // ------------------------------------------------------------- requests to stores

  // Keep the old name "wishes": devices have saved this list under it.
  const requests = storedList<StoreRequest>('wishes')

  /**
   * Call this before asking the store to sell something. Then call the returned function with the store's answer.
   * Even if the answer is "failed", the store may have charged the member. Throws if the device can't store the request.
   */
  function noteRequest(request: Omit<StoreRequest, 'since'>): (answer: string) => void {
    const made: StoreRequest = { ...request, since: Date.now() }
    if (!requests.change((all) => [made, ...all.filter(isRecent)])) throw new Error(NO_ROOM)
    return (answer) => {
      const isOpen = answer === 'waiting' || answer === 'failed'
      requests.change((all) => [
        ...(isOpen ? [{ ...made, answer } as const] : []),
        ...all.filter((one) => !isSameRequest(one, made)),
      ])
    }
  }

  const isRecent = ({ since }: StoreRequest) => since > Date.now() - LATEST_APPROVAL

  /**
   * True if the phone's store may still approve an earlier purchase of this product, and charge the buyer. Without
   * `buyer`, anybody's purchase counts.
   */
  const isAwaited = (id: string, source: string, buyer?: Recipient): boolean =>
    requests.all().some(
      (one) =>
        one.answer !== 'failed' &&
        isRecent(one) &&
        one.id === id &&
        one.source === source &&
        // Trades belong to the member, whichever team they were ordered for.
        (!buyer || (one.member === buyer.member && (id.startsWith('T') || one.team === buyer.team))),
    )

  // ------------------------------------------------------------- purchases

  const purchases = storedList<Purchase>('purchases')

  /** Adds the member and the team for whom the product was bought. The phone's store doesn't know the team. */
  function withBuyer(purchase: Purchase): Purchase {
    const known = purchases.all().find((one) => isSame(one, purchase))
    if (known) return { ...known, ...purchase }
    const request = requests
      .all()
      .find(
        ({ id, source, member }) =>
          id === purchase.id &&
          source === purchase.source &&
          (!purchase.member || member === purchase.member),
      )
    if (!request) return purchase
    requests.change((all) => all.filter((one) => !isSameRequest(one, request)))
    const { member, team, email } = request
    // The app told the member that this purchase wasn't approved yet. Now it is, so tell them.
    if (!busy.value && member === memberId()) tellApproved(purchase)
    return { ...purchase, member, team, email, ...(team === undefined && { isForNewTeam: true }) }
  }

  function add(purchase: Purchase): Purchase {
    const added = withBuyer(purchase)
    purchases.change((all) => [...all.filter((one) => !isSame(one, purchase)), added])
    return added
  }

  const mark = (marked: Purchase[], facts: Partial<Purchase>): void =>
    void purchases.change((all) =>
      all.map((one) => (marked.some((other) => isSame(one, other)) ? { ...one, ...facts } : one)),
    )

  /**
   * Marks purchases that the game has recorded. They stay in the list until the phone's store knows it, too. Never do this
   * because there is a sale: it may be for something else.
   */
  const markRecorded = (purchases: Purchase[], recorded = true): void => mark(purchases, { recorded })
  const markOffered = (purchase: Purchase): void => mark([purchase], { isOffered: true })
  /** The team can't use the purchase any more. So the member decides which other one gets it. */
  const offerToAll = (purchase: Purchase): void => mark([purchase], { team: undefined, isOffered: true })
  /** Saves which team gets the purchase, as if it had been bought for this team. */
  const assign = (purchase: Purchase, team: string): void => mark([purchase], { team })

  const remove = (purchase: Pick<Purchase, 'source' | 'transaction'>): void =>
    void purchases.change((all) => all.filter((one) => !isSame(one, purchase)))

  /**
   * Replaces the saved purchases from a phone's store with the store's own list. Purchases that are missing there
   * were finished or refunded.
   */
  function takeList(source: string, sold: Purchase[]): void {
    const latest = sold.map(withBuyer)
    purchases.change((all) => [...all.filter((one) => one.source !== source), ...latest])
  }

  /** The signed-in member's purchases, without those of others who use the same phone. */
  const own = (): Purchase[] => purchases.all().filter(isOwn)
  /** Purchases that other people have made on this phone. */
  const others = (): Purchase[] => purchases.all().filter((one) => !isOwn(one))

  /** What visitors have bought here, unless this member has said that it wasn't them. */
  const fromVisitors = (): Purchase[] =>
    others().filter((one) => one.member === undefined && !one.recorded && one.deniedBy !== memberId())
  /** Saves the member's answer to the question whether they have bought this before they signed in. */
  const claim = (claimed: Purchase[], isTheirs: boolean): void =>
    mark(claimed, isTheirs ? { member: memberId() } : { deniedBy: memberId() })

  return {
    busy,
    openOrders,
    abandonedOrders,
    isAbandoned,
    keepForNextTry,
    paidTeam,
    write,
    waitAgain,
    close,
    reserve,
    release,
    isInOrder,
    noteRequest,
    isAwaited,
    own,
    others,
    fromVisitors,
    claim,
    add,
    markRecorded,
    markOffered,
    offerToAll,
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

/**
 * True if the signed-in member can use this purchase. What a visitor has bought for a new team belongs to the account with
 * their e-mail address.
 */
export function isOwn({ member, isForNewTeam, email }: Purchase): boolean {
  const id = memberId()
  if (member !== undefined) return member === id
  const isFromVisitor = isForNewTeam && id !== undefined
  return !isFromVisitor || (!!email && email === emailOf(useLoginService().getMember()))
}

const isSameRequest = (a: StoreRequest, b: StoreRequest) => a.id === b.id && a.since === b.since

const isSame = (a: Pick<Purchase, 'source' | 'transaction'>, b: Pick<Purchase, 'source' | 'transaction'>) =>
  a.source === b.source && a.transaction === b.transaction
