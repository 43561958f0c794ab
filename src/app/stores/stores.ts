const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

interface StoreOptions {
  /** How long an entry stays fresh, unless it gets its own lifetime. In ms. */
  maxAge?: number
  /** Removes entries that were not used for 30 days. Only in a run that opened the store while online. */
  tidy?: boolean
  /** Matches keys that are never removed to make room. */
  spares?: RegExp
  /** Emptied when the member signs out. */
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
  member: { maxAge: 8 * HOUR },
  teams: { maxAge: 4 * HOUR, ofMember: true },

  players: { maxAge: 8 * HOUR, tidy: true },
  schedule: { maxAge: 12 * HOUR, tidy: true },
  stats: { maxAge: 12 * HOUR, tidy: true },
  live: { maxAge: 15 * SECOND, tidy: true, ofMember: true },
  boxscore: { maxAge: 4 * HOUR, tidy: true, ofMember: true },
  reports: { maxAge: 4 * HOUR, tidy: true, ofMember: true },
  standings: { maxAge: MINUTE, tidy: true, ofMember: true },

  // The queue holds the member's changes from offline times. They exist nowhere else.
  messages: { maxAge: HOUR, tidy: true, spares: /\/queue$/, ofMember: true },
  playernews: { maxAge: 10 * MINUTE, tidy: true },
  gamenews: { maxAge: DAY, tidy: true },

  payment: { maxAge: 2 * HOUR, tidy: true },
  // Orders on their way, and purchases in the phone's store: records of money that exist nowhere else.
  orders: { spares: /./ },
  fantasybucks: { maxAge: 4 * HOUR, tidy: true, ofMember: true },
  promo: { maxAge: DAY, tidy: true },
  teamnames: { maxAge: 7 * DAY, tidy: true },
} satisfies Record<string, StoreOptions>

export type StoreName = keyof typeof stores

/** The options of a store; empty for an unknown name. */
export const storeOptions = (name: string): StoreOptions =>
  (stores as Record<string, StoreOptions>)[name] ?? {}

export const memberStores = Object.keys(stores).filter((name) => storeOptions(name).ofMember)
