import { isRecord } from '@/app/readers'

/** A window in the game's calendar, from start to end inclusive. Both are server dates. */
export interface GamePeriod {
  START_DATE?: string
  END_DATE?: string
  /** Number of the scoring period. Missing on registration and upgrade windows. */
  PERIOD?: number | string
  /** "Y" for a playoff period. */
  PLAYOFFS?: string
  /** Trades are free. */
  FREE?: boolean | string
  /** On `trading`: the playoff round for which lineups are set, or "-" for none. */
  playoffs?: number | boolean | string
}

/** An entry package, upgrade, add-on or pack of trades, as the server sends it. */
export interface PackageRecord {
  id?: number | string
  /** The product's id in the app stores. */
  sku?: string
  /** On a pack of trades: the number of trades. */
  package?: number | string
  /** The access code that a team gets with this package; see login/access.ts. */
  code?: string
  name?: string
  title?: string
  description?: string
  price?: number | string
  /** Price before a discount. */
  original?: number | string
  fantasybucks?: number | string
  seasonpass?: unknown
  canceled?: unknown
  [field: string]: unknown
}

/** Where an offer may not be sold, as codes of states, provinces and countries. */
interface Places {
  restricted?: string[] | string
  blocked?: string[] | string
  country?: string[] | string
  /** The number of promo codes that are valid now. The sign-up has a field for a code only if there are any. */
  promos?: number | string
}

export interface Registration extends GamePeriod, Places {
  /** The date from which a new team may set its lineup. */
  CHANGE_TEAM?: string
  packages?: PackageRecord[]
  addons?: PackageRecord[]
  trades?: PackageRecord[]
  league?: GamePeriod
  /** The last upgrade offer that was requested, for any team. */
  upgrades?: UpgradeOffer
}

export interface UpgradeOffer extends Places {
  package?: PackageRecord[]
  addon?: PackageRecord[]
  trades?: PackageRecord[]
  [field: string]: unknown
}

export interface GameOption {
  name: string
  value: unknown
}

export interface GameRecord {
  id: number | string
  name: string
  sport: string
  /** Sport and name of the game. */
  fullname: string
  /** The number of regular periods. Playoff rounds come after them. */
  season: number
  rounds: number
  /** The path of this game on its servers: "/golf/razevivez". Missing until the first load. */
  url?: string
  /** When the server was asked for this record, in ms on the device's clock. */
  lastChecked?: number
  options?: GameOption[]
  registration?: Registration
  trading?: GamePeriod
  /** The next trading window. It replaces `trading` once it opens. */
  next?: GamePeriod
  /** A list while two periods overlap. */
  scoring?: GamePeriod | GamePeriod[]
  /** The next scoring window. It replaces `scoring` once it opens. */
  upcoming?: GamePeriod | GamePeriod[]
  upgrade?: GamePeriod
  [field: string]: unknown
}

/** The number of the period that is open, true for an open window without a number, false when closed. */
export type OpenPeriod = number | boolean

const lists = ['packages', 'package', 'addons', 'addon', 'trades', 'restricted', 'blocked', 'country']

/** A copy in which every field that should be a list is one, also where the server sent a single record. */
export function withLists<T extends object>(terms: object): T {
  const entries = Object.entries(terms).map(([name, value]) => [
    name,
    lists.includes(name) && isRecord(value) ? [value] : value,
  ])
  return Object.fromEntries(entries) as T
}
