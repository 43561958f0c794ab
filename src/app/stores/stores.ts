import { DAY, HOUR, MINUTE } from '@/app/clock/calendar'

interface StoreOptions {
  /**
   * How long entries stay fresh, in ms. A service can save an entry with a lifetime of its own. Without either, the
   * entry never expires.
   */
  maxAge?: number
  /** Entries that were not used for 30 days are removed, if this run has opened the store while online. */
  tidy?: boolean
  /** Entries whose keys match exist only on this phone. They stay when the store is emptied or has to make room. */
  spares?: RegExp
  /** The store is emptied when the member signs out. */
  ofMember?: boolean
}

/** All cache stores of the app. */
export const stores = {
  settings: {},
  cache: {},
  analytics: {},
  ads: {},
  update: {},
  notifications: {},
  tracking: { tidy: true },
  announcements: { maxAge: 12 * HOUR, tidy: true, ofMember: true },
  location: { maxAge: DAY, tidy: true },

  game: { maxAge: 4 * HOUR },
  // LoginService itself empties this store at a sign-out, so `ofMember` isn't needed.
  member: {},
  teams: { ofMember: true },

  players: { maxAge: 8 * HOUR, tidy: true },
  schedule: { tidy: true },
  stats: { tidy: true },
  live: { maxAge: 15_000, tidy: true, ofMember: true },
  livestandings: { maxAge: MINUTE, tidy: true, ofMember: true },
  boxscore: { tidy: true, ofMember: true },
  // Standings and the schedule of matchups.
  reports: { tidy: true, ofMember: true },
  // Earlier versions kept live standings here. The next sign-out removes them.
  standings: { ofMember: true },

  // The queues hold changes that members made while offline and that haven't been sent yet.
  messages: { maxAge: HOUR, tidy: true, spares: /\/queue$/, ofMember: true },
  playernews: { maxAge: 10 * MINUTE, tidy: true },
  gamenews: { maxAge: DAY, tidy: true },

  payment: { maxAge: 2 * HOUR, tidy: true },
  // Unfinished orders and purchases in the phone's store.
  orders: { spares: /./ },
  fantasybucks: { maxAge: 4 * HOUR, tidy: true, ofMember: true },
  promo: { maxAge: DAY, tidy: true },
  teamnames: { maxAge: 7 * DAY, tidy: true },
} satisfies Record<string, StoreOptions>

export type StoreName = keyof typeof stores

/** Returns the options of a store; an unknown name has none. */
export const storeOptions = (name: string): StoreOptions =>
  (stores as Record<string, StoreOptions>)[name] ?? {}

export const memberStores = Object.keys(stores).filter((name) => storeOptions(name).ofMember)
