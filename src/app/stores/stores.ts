const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

interface StoreOptions {
  /** How long an entry counts as fresh, unless it is written with a lifetime of its own. */
  maxAge?: number
  /** Loses what nobody used for 30 days, in a run that opened it while online. */
  tidy?: boolean
  /** Entries that are never given up to make room. */
  spares?: RegExp
  /** Emptied when the member signs out. */
  ofMember?: boolean
}

/** Every cache store of the app. */
export const stores = {
  settings: {},
  cache: {},
  analytics: {},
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

  // What a member did while offline waits in the queue: it exists nowhere else.
  messages: { maxAge: HOUR, tidy: true, spares: /\/queue$/, ofMember: true },
  playernews: { maxAge: 10 * MINUTE, tidy: true },
  gamenews: { maxAge: DAY, tidy: true },

  payment: { maxAge: 2 * HOUR, tidy: true },
  // Orders on their way, and what was paid at a store: money that exists nowhere else.
  orders: { spares: /./ },
  fantasybucks: { maxAge: 4 * HOUR, tidy: true, ofMember: true },
  promo: { maxAge: DAY, tidy: true },
  teamnames: { maxAge: 7 * DAY, tidy: true },
} satisfies Record<string, StoreOptions>

export type StoreName = keyof typeof stores

/** Options of any store by name; none for one that the app doesn't keep. */
export const storeOptions = (name: string): StoreOptions =>
  (stores as Record<string, StoreOptions>)[name] ?? {}

export const memberStores = Object.keys(stores).filter((name) => storeOptions(name).ofMember)
