import { defineStore } from 'pinia'
import type { Member, Team } from '@/components/login/memberRecord'

/** Something on sale in a store. */
export interface Product {
  /** Its number in the stores (SKU). */
  id: string
  name: string
  price?: number
  original?: number
  canceled?: boolean
  productId?: string
}

/** Something bought in a store. */
export interface Purchase {
  /** The product's number (SKU). */
  id: string
  name?: string
  price?: number
  quantity?: number
  transaction?: string
  receipt?: unknown
  /** Name of the store. */
  source?: string
  [field: string]: unknown
}

/** Purchases in the stores and by card. None can be made yet. */
export const usePaymentService = defineStore('PaymentService', () => {
  async function init(): Promise<boolean> {
    throw new Error('No store selected to initialize.')
  }

  const isInitialized = (): boolean => false
  /** True for any way to pay; the name of the app's own store when it sells. */
  const isAvailable = (): boolean | string => false
  const getAvailable = (): string[] => []
  const getProducts = (_onSale = true): Product[] => []
  /** Bought in a store and not yet recorded with the game. */
  const getPending = (): Purchase[] => []
  /** May the member be asked about this purchase now? */
  const canPrompt = (_purchase: Purchase, _owner?: Member | Team, _force = false): boolean => false

  async function consume(store: string, _purchases: Purchase[]): Promise<Purchase[]> {
    throw new Error(`${store} store not supported.`)
  }

  return {
    init,
    isInitialized,
    isAvailable,
    getAvailable,
    getProducts,
    getPending,
    canPrompt,
    consume,
  }
})
