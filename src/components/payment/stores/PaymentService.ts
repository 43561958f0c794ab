import { defineStore } from 'pinia'
import { reactive, ref } from 'vue'
import { HOUR } from '@/app/clock/calendar'
import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { whenever } from '@/app/whenever'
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

/** A store without a list of products is started again by the next screen, after this wait in ms and so many times. */
const PAUSE = 30_000
const MOST_STARTS = 3

/** The products that cost money, and the ways to pay on this device. Orders go through `CheckoutService`. */
export const usePaymentService = defineStore('PaymentService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const book = useOrderBook()
  const prompts = openStore('payment')
  const products: Product[] = reactive(catalogue())
  /** By name, in the order in which they are offered: "Web" for cards, or the phone's store. False: sells nothing now. */
  const ways = reactive(new Map<string, boolean>())
  let store: OwnStore | undefined

  // ------------------------------------------------------------- start

  let starting: Promise<boolean> | undefined
  let starts = 0
  let startedAt = 0
  let checkedAt = 0

  const hasTried = ref(false)

  /** Calls during a start get the same promise. */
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

  /** An iPhone can pay in no other way, so its store is asked until it answers. */
  const mayStartAgain = (name: string): boolean =>
    Date.now() - startedAt > PAUSE && (starts < MOST_STARTS || name === PaymentConstants.APPLE)

  function startWeb(): void {
    // Apple allows no cards in an app. An older app that lacks the store's plug-in sells nothing.
    const isAppleApp = bridge().platform.native && settings.source === PaymentConstants.APPLE
    ways.set(PaymentConstants.DEFAULT, !isAppleApp)
    readProducts()
  }

  /** False on a phone that has no billing: there cards take the store's place. */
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
    // Apple allows no other way to pay.
    if (!hasBilling && store.name !== PaymentConstants.APPLE) {
      ways.delete(store.name)
      return false
    }
    ways.set(store.name, true)
    readProducts()
    if (!isEnabled(store.name)) throw new Error('Not yet enabled.')
    return true
  }

  /** Updates the products and prices from what store and game have told so far. */
  function readProducts(): void {
    products.splice(0, Infinity, ...catalogue())
    const sells = !ways.has(PaymentConstants.DEFAULT) && store
    if (sells) sells.priceProducts()
    checkProducts(products, useGameService().getDetails().registration)
    if (sells) ways.set(sells.name, getProducts().length > 0)
    broadcast('event:payment')
  }

  listen('event:game', () => ways.size && readProducts())
  listen('event:login', () => tidy())
  listen('app:active', () => {
    // An Android app may stay open for days: each visit has its own three starts.
    starts = 0
    // Google and Amazon report a late approval only when asked.
    void check()
  })
  listen('app:online', () => {
    if (!settings.started) return
    if (isAvailable()) void tidy()
    else init().catch((reason) => log.debug('Not started:', reason))
  })

  // ------------------------------------------------------------- questions

  const isInitialized = (): boolean => !!starting || hasStarted()
  const getAvailable = (): string[] => [...ways].filter(([, sells]) => sells).map(([name]) => name)
  /** False until the first start has ended: until then, an empty `getAvailable()` doesn't mean that nothing is sold. */
  const knowsWays = (): boolean => hasTried.value || getAvailable().length > 0

  /** With a name: whether this way to pay works. Without: the name of the first one that works. */
  const isEnabled = (name?: string): boolean | string =>
    name === undefined ? (getAvailable()[0] ?? false) : (ways.get(name) ?? false)

  /** True for any way to pay; the name of the app's own store when it sells. */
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

  /** How many single trades one order can hold. */
  const mostSingles = (name?: string): number => (store && name === store.name ? store.maxQuantity : 100)

  // ------------------------------------------------------------- bought in a store

  /** What this member has paid for in a store and the game doesn't know yet. */
  const getPending = (): Purchase[] => book.own().filter(({ recorded }) => !recorded)
  /** An order for this team isn't charged for it again. */
  const hasPurchased = (sku: string, team?: Team['id']): boolean =>
    getPending().some((one) => one.id === sku && isEnabled(one.source) && canUse(one, team))

  /** May the member be asked about this purchase now? Once in two hours for each team or member. */
  function canPrompt({ transaction }: Purchase, owner?: Member | Team, force = false): boolean {
    if (!transaction) return false
    const whose = owner?.id ? `/${owner.code ? 'team' : 'member'}/${owner.id}` : '/member/new'
    const key = `${whose}/${transaction}`
    if (!force && !cache.isExpired(prompts, key)) return false
    cache.set(prompts, key, Date.now())
    return true
  }

  /** Fetches the store's list of purchases, once an hour unless forced, and reports them to the game. */
  async function check(force = false): Promise<void> {
    if (!store) return
    try {
      if (force || Date.now() - checkedAt >= HOUR) {
        await store.refresh()
        checkedAt = Date.now()
      }
    } catch (reason) {
      log.warn(`[${store.name}] No list of purchases:`, reason)
    }
    await store.settle()
  }

  /** Settles orders that an earlier run of the app has left open, then checks the purchases. */
  async function tidy(): Promise<void> {
    if (!book.busy && book.abandonedOrders().length) {
      const { settleAbandonedOrders } = await whenever(
        () => import('@/components/payment/orders/settleAbandonedOrders'),
      )
      await settleAbandonedOrders().catch((reason) =>
        log.warn('Nobody knows yet what became of an order:', reason),
      )
    }
    await check()
  }

  const consume = (): Promise<void> => tidy()

  /** Applies a purchase to the team that the member has chosen. */
  async function record(purchase: Purchase, team?: Pick<Team, 'id'>): Promise<Sale> {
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
    hasPurchased,
    canPrompt,
    check,
    consume,
    record,
    getStore: () => store,
  }
})
