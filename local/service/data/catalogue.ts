import type { Code } from '../types'

/** A product that the game sells. Phones' stores know it by its SKU, the service's own forms by its id. */
export interface Product {
  sku: string
  id: string
  kind: 'entry' | 'upgrade' | 'pass' | 'use of pass' | 'protection' | 'trades'
  name: string
  price: number
  /** The price in Fantasy Bucks. Missing if the product can't be paid that way. */
  bucks?: number
  /** The access code that a team gets with this package. */
  code?: Code
  /** The number of prepaid trades, if the product is a pack. */
  trades?: number
}

export const UPGRADE = 'R100127'
export const BENCHSAFE = 'A0014'
export const SEASON_PASS = 'R100048'
export const SINGLE_TRADE = 'T0001'
export const HIGH_STAKES = 'R100071'

export const products: Product[] = [
  { sku: 'R100070', id: '100070', kind: 'entry', name: 'Complete', price: 19.95, code: 'C' },
  { sku: 'R100069', id: '100069', kind: 'entry', name: 'Starter', price: 9.95, code: 'S' },
  { sku: 'R100068', id: '100068', kind: 'entry', name: 'Basic', price: 0, code: 'B' },
  { sku: HIGH_STAKES, id: '100071', kind: 'entry', name: 'Rada Duzedi', price: 0, bucks: 5000, code: 'H' },
  { sku: SEASON_PASS, id: '-100048', kind: 'pass', name: 'Annual Season Pass', price: 49.95, code: 'C' },
  { sku: '', id: 'seasonpass', kind: 'use of pass', name: 'Season pass entry', price: 0, code: 'C' },
  { sku: UPGRADE, id: '100127', kind: 'upgrade', name: 'Upgrade to Live Stats', price: 20, code: 'C' },
  { sku: BENCHSAFE, id: '14', kind: 'protection', name: 'Benchsafe', price: 10 },
  { sku: SINGLE_TRADE, id: '1', kind: 'trades', name: 'Individual trades', price: 3, trades: 1 },
  { sku: 'T0010', id: '10', kind: 'trades', name: '10 trades', price: 25, trades: 10 },
  { sku: 'T0020', id: '20', kind: 'trades', name: '20 trades', price: 40, trades: 20 },
  { sku: 'T0050', id: '50', kind: 'trades', name: '50 trades', price: 90, trades: 50 },
  { sku: 'T0100', id: '100', kind: 'trades', name: '100 trades', price: 175, trades: 100 },
]

/** Packs of trades for Fantasy Bucks. The app's orders name them by these texts. */
export const bucksPacks: Record<string, { trades: number; bucks: number }> = {
  '10 for 3200 bucks': { trades: 10, bucks: 3200 },
  '20 for 6000 bucks': { trades: 20, bucks: 6000 },
}

/**
 * Where sales are limited. `restricted`: states without high stakes packages (codes M and H). `blocked`: states
 * without any paid packages. `country`: other countries from which people may play.
 */
export const terms = { restricted: ['WA'], blocked: ['AZ'], country: ['GB'] }

/** How many teams a member may have, and how many of them with the free Basic package. */
export const limits = { teams: 4, basic: 1 }
