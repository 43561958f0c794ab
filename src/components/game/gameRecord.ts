import { isRecord } from '@/app/readers'

/** One window of the game's calendar. Dates are server dates; both ends belong to the window. */
export interface GamePeriod {
  START_DATE?: string
  END_DATE?: string
  /** Number of the scoring period; none on registration and upgrade. */
  PERIOD?: number | string
  /** "Y" for a playoff period. */
  PLAYOFFS?: string
  /** Trades cost nothing. */
  FREE?: boolean | string
  /** On `trading`: the playoff round for which rosters are set; "-" for none. */
  playoffs?: number | boolean | string
}

/** An entry package, upgrade, add-on or pack of trades, as the server sends it. */
export interface PackageRecord {
  id?: number | string
  /** The product's number in the app stores. */
  sku?: string
  /** On a pack of trades: how many. */
  package?: number | string
  /** What a team with this package may see and do; see login/access.ts. */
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

/** Where an offer may not be sold. Codes of states, provinces and countries; a text stays a text. */
interface Places {
  restricted?: string[] | string
  blocked?: string[] | string
  country?: string[] | string
  /** How many promo codes are on offer. */
  promos?: number | string
}

export interface Registration extends GamePeriod, Places {
  /** From when a new team may set its roster. */
  CHANGE_TEAM?: string
  packages?: PackageRecord[]
  addons?: PackageRecord[]
  trades?: PackageRecord[]
  league?: GamePeriod
  /** The upgrade offer asked for last, of whichever team. */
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
  /** Sport and name. */
  fullname: string
  /** Regular periods; playoff rounds follow them. */
  season: number
  rounds: number
  /** Path prefix of the contest on the game's hosts; absent until the first load. */
  url?: string
  options?: GameOption[]
  registration?: Registration
  trading?: GamePeriod
  /** Becomes `trading` once it opens. */
  next?: GamePeriod
  /** A list while periods overlap. */
  scoring?: GamePeriod | GamePeriod[]
  /** Becomes `scoring` once it opens. */
  upcoming?: GamePeriod | GamePeriod[]
  upgrade?: GamePeriod
  [field: string]: unknown
}

/** The number of the period that is open, true for an open window without a number, false when closed. */
export type Open = number | boolean

const lists = ['packages', 'package', 'addons', 'addon', 'trades', 'restricted', 'blocked', 'country']

/** The same terms, with a list wherever the server sent a single record in place of one. */
export function inLists<T extends object>(terms: object): T {
  const entries = Object.entries(terms).map(([name, value]) => [
    name,
    lists.includes(name) && isRecord(value) ? [value] : value,
  ])
  return Object.fromEntries(entries) as T
}
