import { DAY, HOUR, MINUTE } from '@/app/clock/calendar'

interface StoreOptions {
  /**
   * How long entries stay fresh, in ms. A service can save an entry with a lifetime of its own. Without either, the
   * entry never expires.
   */
  maxAge?: number
  /**
   * The server has all this, too. Entries that were not used for 30 days are removed, if this run has opened the store
   * while online. When the storage is full, entries make room for others.
   */
  tidy?: boolean
  /** Entries whose keys match exist only on this phone. They stay when the store is emptied, and never make room. */
  spares?: RegExp
  /** The store is emptied when the member signs out. */
  ofMember?: boolean
}

/** All cache stores of the app. When the storage is full, the last store makes room first. */
export const stores = {
  settings: {},
  // Unfinished orders and purchases in the phone's store.
  orders: { spares: /./ },
  // Tokens of ended sign-ins that the game hasn't heard of yet.
  ended: { spares: /./ },
  // LoginService itself empties this store at a sign-out, so `ofMember` isn't needed.
  member: {},
  // Texts that members have begun to write.
  drafts: { ofMember: true },
  game: { maxAge: 4 * HOUR },
  teams: { ofMember: true },
  notifications: {},
  update: {},
  analytics: {},
  ads: {},
  tracking: { tidy: true },
  location: { maxAge: DAY, tidy: true },
  payment: { maxAge: 2 * HOUR, tidy: true },
  promo: { maxAge: DAY, tidy: true },
  announcements: { maxAge: 12 * HOUR, tidy: true, ofMember: true },
  fantasybucks: { maxAge: 4 * HOUR, tidy: true, ofMember: true },
  // The queues hold changes that members made while offline and that haven't been sent yet.
  messages: { maxAge: HOUR, tidy: true, spares: /\/queue$/, ofMember: true },
  schedule: { tidy: true },
  players: { maxAge: 8 * HOUR, tidy: true },
  live: { maxAge: 15_000, tidy: true, ofMember: true },
  livestandings: { maxAge: MINUTE, tidy: true, ofMember: true },
  boxscore: { tidy: true, ofMember: true },
  // Standings and the schedule of matchups.
  reports: { tidy: true, ofMember: true },
  stats: { tidy: true },
  playernews: { maxAge: 10 * MINUTE, tidy: true, ofMember: true },
  gamenews: { maxAge: DAY, tidy: true },
  teamnames: { maxAge: 7 * DAY, tidy: true },
  // Earlier versions kept live standings here. The next sign-out removes them.
  standings: { ofMember: true },
} satisfies Record<string, StoreOptions>

export type StoreName = keyof typeof stores

/** Returns the options of a store; an unknown name has none. */
export const storeOptions = (name: string): StoreOptions =>
  (stores as Record<string, StoreOptions>)[name] ?? {}

export const memberStores = Object.keys(stores).filter((name) => storeOptions(name).ofMember)

/**
 * The stores that make room for this entry, the least important first. Anything that the server has too makes room for
 * entries that exist only on this phone.
 */
export function storesBelow(name: string, key: string): string[] {
  const names = Object.keys(stores)
  const isOnlyHere = !storeOptions(name).tidy || storeOptions(name).spares?.test(key)
  return names
    .slice(isOnlyHere ? 0 : names.indexOf(name))
    .filter((other) => storeOptions(other).tidy)
    .reverse()
}
