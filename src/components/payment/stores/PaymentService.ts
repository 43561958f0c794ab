import { defineStore } from 'pinia'
import { reactive, ref } from 'vue'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { broadcast, listen } from '@/app/events'
import { loadWhenOnline } from '@/app/loadWhenOnline'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { bridge, type Billing } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import type { Member, Team } from '@/components/login/memberRecord'
import { canUse, catalogue, checkProducts } from '@/components/payment/catalogue'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { PaymentConstants } from '@/components/payment/PaymentConstants'
import type { Product, Purchase, Sale } from '@/components/payment/types'
import type { OwnStore } from './createOwnStore'

export type { Product, Purchase } from '@/components/payment/types'

const log = logger('PaymentService')

/**
 * If the phone's store sends no products, the app starts it again when the next screen opens: after this time (ms) at
 * the earliest, and at most three times.
 */
const PAUSE = 30_000
const MOST_STARTS = 3

/** Lists the products that cost money and the ways to pay on this device. To buy something, use `CheckoutService`. */
export const usePaymentService = defineStore('PaymentService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const book = useOrderBook()
  const prompts = openStore('payment')
  const products: Product[] = reactive(catalogue())
  /**
   * The ways to pay on this device, the preferred one first. The keys are "Web" (by card) or the name of the phone's
   * store. The value is false while it can't sell anything.
   */
  const ways = reactive(new Map<string, boolean>())
  let store: OwnStore | undefined

  // ------------------------------------------------------------- starting the ways to pay

  let starting: Promise<boolean> | undefined
  let starts = 0
  let startedAt = 0
  let checkedAt = 0

  const hasTried = ref(false)

  /** Starts the ways to pay on this device. If a start is already running, returns its promise. */
  const init = (): Promise<boolean> =>
    (starting ??= start().finally(() => {
      starting = undefined
      hasTried.value = settings.started
    }))

  async function start(): Promise<boolean> {
    if (hasStarted()) return true
    if (!settings.started) throw new Error('Cannot initialize until app is ready.')
    if (!settings.online) throw new Error('Not connected.')
    const { billing } = bridge()
    const sells = billing?.store === settings.source && (await startStore(billing))
    if (!sells) startWeb()
    await tidy()
    return true
  }

  function hasStarted(): boolean {
    if (store && ways.get(store.name) === false && mayStartAgain(store.name)) ways.delete(store.name)
    return ways.size > 0
  }

  /**
   * True if the app may start the phone's store again. There is no limit for Apple's, because an iPhone has no other
   * way to pay.
   */
  const mayStartAgain = (name: string): boolean =>
    Date.now() - startedAt > PAUSE && (starts < MOST_STARTS || name === PaymentConstants.APPLE)

  function startWeb(): void {
    // Apple doesn't allow payments by card in an app. An old app that can't reach Apple's store can't sell anything.
    const isAppleApp = bridge().platform.native && settings.source === PaymentConstants.APPLE
    ways.set(PaymentConstants.DEFAULT, !isAppleApp)
    readProducts()
  }

  /** Starts the phone's store. Returns false if this phone has none; members then pay by card. */
  async function startStore(billing: Billing): Promise<boolean> {
    const { createOwnStore } = await import('./createOwnStore')
    store ??= createOwnStore(billing, () => products)
    starts++
    startedAt = Date.now()
    ways.set(store.name, false)
    const hasBilling = await store.start().catch((reason) => {
      log.warn(`[${store!.name}] Not started:`, reason)
      throw reason
    })
    // Phones without a store let members pay by card. Apple doesn't allow that.
    if (!hasBilling && store.name !== PaymentConstants.APPLE) {
      ways.delete(store.name)
      return false
    }
    ways.set(store.name, true)
    readProducts()
    if (!isEnabled(store.name)) throw new Error('Not yet enabled.')
    return true
  }

  /** Updates products and prices after the phone's store has started, or after the game has changed its offers. */
  function readProducts(): void {
    products.splice(0, Infinity, ...catalogue())
    const sells = !ways.has(PaymentConstants.DEFAULT) && store
    if (sells) sells.priceProducts()
    checkProducts(products, useGameService().getDetails().registration)
    if (sells) ways.set(sells.name, getProducts().length > 0)
    broadcast('event:payment')
  }

  listen('event:game', () => ways.size && readProducts())
  // To ask about an order, the app may load the member again, which leads here, too. So don't ask again at once.
  listen('event:login', () => void (Date.now() - askedAt < MINUTE ? check() : tidy()))
  listen('event:logout', () => (askedAt = 0))
  listen('app:active', () => {
    // Android apps may stay open for days. Allow three new starts of the store each time the member returns.
    starts = 0
    // Google and Amazon report a purchase that was approved late only if the app asks.
    void check()
  })
  listen('app:online', () => {
    if (!settings.started) return
    if (isAvailable()) void tidy()
    else init().catch((reason) => log.debug('Not started:', reason))
  })

  // ------------------------------------------------------------- what can be sold here

  const isInitialized = (): boolean => !!starting || hasStarted()
  const getAvailable = (): string[] => [...ways].filter(([, sells]) => sells).map(([name]) => name)
  /**
   * True once the app knows the ways to pay. Before that, `getAvailable()` is empty although something may be sold.
   */
  const knowsWays = (): boolean => hasTried.value || getAvailable().length > 0

  /** With a name: true if members can pay in this way now. Without a name: returns the first way that works. */
  const isEnabled = (name?: string): boolean | string =>
    name === undefined ? (getAvailable()[0] ?? false) : (ways.get(name) ?? false)

  /** How the member can pay here: the name of the phone's store, true for other ways, false for none. */
  function isAvailable(): boolean | string {
    const { inApp, source } = settings
    const names = getAvailable()
    return inApp && names.includes(source) ? source : names.length > 0
  }

  const getProducts = (onSale = true): Product[] =>
    products.filter(({ canceled }) => onSale === false || !canceled)

  function getProduct(sku: string, onSale = true): Product | undefined {
    const wanted = String(sku ?? '')
      .trim()
      .toLowerCase()
    return getProducts(onSale).find(({ id }) => id.toLowerCase() === wanted)
  }

  /** How many single trades one order can contain, if paid in this way. */
  const mostSingles = (name?: string): number => (store && name === store.name ? store.maxQuantity : 100)

  // ------------------------------------------------------------- purchases from the phone's store

  /** What this member has bought in the phone's store but the game hasn't recorded yet. */
  const getPending = (): Purchase[] => book.own().filter(({ recorded }) => !recorded)
  /**
   * Returns the purchase if the member has already paid for this product, and the team can use it. The next order then
   * doesn't charge again.
   */
  const findPurchase = (sku: string, team?: Team['id']): Purchase | undefined =>
    getPending().find((one) => one.id === sku && isEnabled(one.source) && canUse(one, team))

  /**
   * True if the app may now ask the member whether to use this purchase. It asks at most every two hours for each
   * team.
   */
  function canPrompt({ transaction }: Purchase, owner?: Member | Team, force = false): boolean {
    if (!transaction) return false
    const whose = owner?.id ? `/${owner.code ? 'team' : 'member'}/${owner.id}` : '/member/new'
    const key = `${whose}/${transaction}`
    if (!force && !cache.isExpired(prompts, key)) return false
    cache.set(prompts, key, Date.now())
    return true
  }

  /**
   * Loads the list of purchases from the phone's store, at most once an hour unless `force` is true. Then tells the
   * game about new ones.
   */
  async function check(force = false): Promise<void> {
    if (!store) return
    try {
      // The difference is negative if the phone's clock was set back.
      if (force || Math.abs(Date.now() - checkedAt) >= HOUR) {
        await store.refresh()
        checkedAt = Date.now()
      }
    } catch (reason) {
      log.warn(`[${store.name}] No list of purchases:`, reason)
    }
    await store.settle()
  }

  let nextTidy: ReturnType<typeof setTimeout> | undefined
  /** When the app last asked the game about unfinished orders. */
  let askedAt = 0

  /**
   * Finds out what became of unfinished orders for which no screen is waiting, and then checks all purchases from the
   * phone's store.
   */
  async function tidy(): Promise<void> {
    clearTimeout(nextTidy)
    if (!book.busy && book.abandonedOrders().length) {
      askedAt = Date.now()
      const { settleAbandonedOrders } = await loadWhenOnline(
        () => import('@/components/payment/orders/settleAbandonedOrders'),
      )
      const isUncertain = await settleAbandonedOrders().catch((reason) =>
        log.warn('Nobody knows yet what became of an order:', reason),
      )
      if (isUncertain) nextTidy = setTimeout(tidy, MINUTE)
    }
    await check()
  }

  const consume = (): Promise<void> => tidy()

  /** Lets the game give a purchase to the team that the member has chosen. */
  async function record(purchase: Purchase, team?: Pick<Team, 'id'>): Promise<Sale> {
    // If the game can't be reached now, the app tries again later without asking.
    if (team) book.assign(purchase, String(team.id))
    const sale = await store?.record(purchase, team)
    if (!sale) throw new Error(`Cannot record: ${purchase.id}`)
    return sale
  }

  return {
    init,
    isInitialized,
    isAvailable,
    isEnabled,
    getAvailable,
    knowsWays,
    getProducts,
    getProduct,
    mostSingles,
    getPending,
    findPurchase,
    canPrompt,
    check,
    consume,
    record,
    getStore: () => store,
  }
})
