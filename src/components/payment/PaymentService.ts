import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { broadcast, listen } from '@/app/events'
import { useGameService } from '@/components/game/GameService'
import type { Member, Team } from '@/components/login/memberRecord'
import { useCacheService } from '@/components/settings/CacheService'
import { openStore } from '@/components/settings/openStore'
import { useSettingsService } from '@/components/settings/SettingsService'
import { catalogue, checkProducts } from './catalogue'
import { useOrderBook } from './OrderBook'
import { PaymentConstants } from './PaymentConstants'
import type { Product, Purchase } from './types'

export type { Product, Purchase } from './types'

/** What is sold for money, and the ways in which this device can pay. Orders go through `CheckoutService`. */
export const usePaymentService = defineStore('PaymentService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const book = useOrderBook()
  const prompts = openStore('payment')
  const products: Product[] = reactive(catalogue())
  /** Stores by name, in the order in which they are offered; false for one that doesn't sell. */
  const ways = reactive(new Map<string, boolean>())
  let starting: Promise<boolean> | undefined

  // ------------------------------------------------------------- start

  /** One start at a time: who asks meanwhile shares it. */
  const init = (): Promise<boolean> => (starting ??= start().finally(() => (starting = undefined)))

  async function start(): Promise<boolean> {
    if (ways.size) return true
    if (!settings.started) throw new Error('Cannot initialize until app is ready.')
    if (!settings.online) throw new Error('Not connected.')
    startWeb()
    return true
  }

  function startWeb(): void {
    ways.set(PaymentConstants.DEFAULT, true)
    readProducts()
  }

  /** Prices and what is on sale, as far as they are known now. */
  function readProducts(): void {
    products.splice(0, Infinity, ...catalogue())
    checkProducts(products, useGameService().getDetails().registration)
    broadcast('event:payment')
  }

  listen('event:game', () => ways.size && readProducts())
  listen('app:online', () => {
    if (settings.started && !isAvailable()) init().catch(() => {})
  })

  // ------------------------------------------------------------- questions

  const isInitialized = (): boolean => !!starting || ways.size > 0
  const getAvailable = (): string[] => [...ways].filter(([, sells]) => sells).map(([name]) => name)

  /** With a name: does this store sell? Without: the first one that does. */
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

  // ------------------------------------------------------------- bought in a store

  /** Bought in a store, and not yet recorded with the game and finished. */
  const getPending = (): Purchase[] => book.own()
  const hasPurchased = (sku: string): boolean => getPending().some(({ id }) => id === sku)

  /** May the member be asked about this purchase now? Once in two hours for each team or member. */
  function canPrompt({ transaction }: Purchase, owner?: Member | Team, force = false): boolean {
    if (!transaction) return false
    const whose = owner?.id ? `/${owner.code ? 'team' : 'member'}/${owner.id}` : '/member/new'
    const key = `${whose}/${transaction}`
    if (!force && !cache.isExpired(prompts, key)) return false
    cache.set(prompts, key, Date.now())
    return true
  }

  async function consume(_store: string, purchases: Purchase[]): Promise<Purchase[]> {
    return purchases
  }

  return {
    init,
    isInitialized,
    isAvailable,
    isEnabled,
    getAvailable,
    getProducts,
    getProduct,
    getPending,
    hasPurchased,
    canPrompt,
    consume,
  }
})
