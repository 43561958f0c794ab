/**
 * The types of the stand-in game service. `World` contains all facts. Everything that follows from facts, such as
 * standings, is computed by `Season` and never saved.
 */

/** A time on the server's clock, which shows US Pacific time. It is in ms, counted as if that time were UTC. */
export type Wall = number

export type Code = 'A' | 'B' | 'C' | 'D' | 'H' | 'M' | 'R' | 'S' | 'U' | ''

export interface Window {
  start: Wall
  end: Wall
}

export interface Period {
  /** 1 to 18 are weeks; 19 to 21 are the playoff rounds 1 to 3. */
  number: number
  round: number
  trading: Window
  scoring: Window
  tournaments: string[]
  free: boolean
}

export type ForcedStatus = 'Suspended' | 'Cancelled' | 'Postponed' | null

/** The weather on one day of a tournament. */
export interface Weather {
  type: string
  temp: number
  wind?: string
  direction?: string
}

export interface Tournament {
  id: string
  name: string
  period: number
  start: Wall
  type: string
  purse: number
  field: string[]
  weather: Weather[]
  /** Golfers who withdrew before the tournament started, with the reason. They are also in `field`. */
  withdrawn: Record<string, string>
  forced: ForcedStatus
  /** The time at which a suspended tournament stopped, on the clock of `World.play`. */
  held?: Wall
  /** True if the reply about this tournament comes without its golfers. */
  hidesField?: boolean
}

export interface Golfer {
  id: string
  name: string
  salary: number
  playoffSalary: number
  /** The name of the photo's file; empty if there is none. */
  photo: string
  injury: string
  news: string
  seed: number
}

export interface Member {
  id: number
  number: number
  email: string
  password: string
  question: string
  answer: string
  first: string
  last: string
  address: string
  city: string
  state: string
  postalcode: string
  country: string
  phone: string
  /** League messages: yes, no, or X for members who may not write any. */
  league: 'Y' | 'N' | 'X'
  /** Whether the member wants news by mail. */
  mail: 'Y' | 'N'
  pass: null | { used: number; renew: boolean; expires: Wall }
  trades: number
  fantasybucks: number
  reviewer: boolean
  deleted: boolean
  /** After this many requests, the member's tokens expire. */
  tokenLasts?: number
}

export interface Token {
  text: string
  member: number
  ended: boolean
  /** After this many more requests, the token expires. */
  left?: number
}

export interface Team {
  id: string
  name: string
  /** Id of the owner. Null if their account was deleted; the team then continues without an owner. */
  member: number | null
  /**
   * The name of an owner who has no account any more or never had one. `ownerOf` returns the name that others see.
   */
  first: string
  last: string
  league: string | null
  /** The division and the place in it, such as "AV3". Empty in leagues without divisions. */
  slot: string
  code: Code
  protected: boolean
  /** The first period in which Benchsafe protects this team. */
  protectedSince: number
  enteredWithPass: boolean
  certificates: number
  /**
   * The team's salary cap if it was set with the controls. Otherwise it is computed, because good places in a
   * division earn a higher cap.
   */
  cap: number | null
  disqualified: number[]
  /** The first period for which the team gets points. */
  since: number
  /** The first period in which the team appears in its league's matchups and standings. */
  joined: number
}

/** The ids of six golfers. An empty text means that the place is empty. */
export type Lineup = string[]

export interface League {
  id: string
  name: string
  divisions: boolean
  teams: string[]
  /** If set, the league is private: a team can join only with this password. */
  password?: string
}

interface BuddyLeague {
  name: string
  teams: string[]
}

export interface SaleItem {
  id: string
  sku: string
  name: string
  category: string
  price: string
  quantity: number
}

export interface Sale {
  id: number
  total: string
  promo: string
  teamid?: string
  transaction: string
  confirmation: string
  items: SaleItem[]
}

export interface BucksRow {
  member: number
  id: string
  amount: number
  balance: number
  headline: string
  date: Wall
}

export interface Message {
  /** Id of the team that has received this copy of the message. */
  team: string
  id: string
  from: string
  /** The sender's name. It is shown if the sending team no longer exists. */
  fromName: string
  subject: string
  content: string
  sent: Wall
  read: boolean
  deleted: boolean
}

export interface GolferArticle {
  id: string
  headline: string
  teaser: string
  date: Wall
  rank?: number
  golfer: string
}

export interface GameArticle {
  id: string
  headline: string
  date: Wall
  url: string
  excerpt?: string
  content?: string
  /** The text that the article's own address returns. */
  body: string
}

export interface Post {
  id: string
  title: string
  date: Wall
  content: string
  excerpt: string
}

export interface Subscription {
  token: string
  source: string
  member: number | null
  preferences: Record<string, string>
}

export interface Switches {
  registration: boolean | null
  upgrade: boolean | null
  golfers: boolean
  highStakes: boolean
  promos: number
  leaguesFull: boolean
  /** The version of the page content that installed apps can load; empty if there is none. */
  content: string
  /** Selects unusual banners, see `routes/ads.ts`. */
  ads?: string
}

/** All facts about the game. A reset creates them anew from a scene and a random seed. */
export interface World {
  seed: number
  scene: string
  /** The clock of a device whose time a test has faked; null for the real time. */
  clock: { wall: Wall; real: number } | null
  switches: Switches
  /** The Monday on which the season begins. It depends on the scene. */
  monday: Wall
  /**
   * The clock by which golfers play. It showed `from` when the server's clock showed `since`, and has run at `speed`
   * since then.
   */
  play: { speed: number; from: Wall; since: Wall }
  periods: Period[]
  tournaments: Map<string, Tournament>
  golfers: Map<string, Golfer>
  members: Map<number, Member>
  tokens: Map<string, Token>
  teams: Map<string, Team>
  /** The lineups by team id and period. If a period has none, the last one before it counts. */
  lineups: Map<string, Map<number, Lineup>>
  leagues: Map<string, League>
  buddies: BuddyLeague[]
  sales: Sale[]
  /** For each purchase in a phone's store, the sale that recorded it. The keys are such as "T0010|GPA.1234". */
  ledger: Map<string, Sale>
  /** Sales that a member can name when they save a lineup. The keys are "member|sale". */
  receipts: Map<string, Sale>
  /**
   * The result for each transaction number, so that a repeated request gets the same one. The keys are
   * "address|number".
   */
  transactions: Map<string, object>
  bucks: BucksRow[]
  messages: Message[]
  golferNews: GolferArticle[]
  gameNews: GameArticle[]
  posts: Post[]
  subscriptions: Map<string, Subscription>
  outbox: { contact: object[]; ads: object[]; pushes: { to: string; payload: object }[] }
  /** The announcement that the next replies to a sign-in, a lineup or a report contain. */
  announcement: unknown
}

// ---------------------------------------------------------------- addresses

export interface Ask {
  method: 'GET' | 'POST'
  /** The path without escapes and without a slash at the end. */
  path: string
  /** The parts of the path that the route names, such as `:team`. */
  parts: Record<string, string>
  /** The fields of the query and of the form, in the order in which they were sent. */
  params: URLSearchParams
  json?: unknown
  headers: Record<string, string>
  /** The member whose valid token was sent in the field `a`. */
  member: Member | null
  /** The member's team that the path or the field `team` names. Set only for addresses that need one. */
  team: Team | null
}

/** An answer. An ordinary record is sent as JSON, together with the server's time. */
export type Answer =
  | { [field: string]: unknown }
  | { raw: unknown; type?: string; status?: number; headers?: Record<string, string | string[]> }

export interface Route {
  method: 'GET' | 'POST'
  /** For example "/golf/razevivez/team/:team/mock". Requests may have a slash at the end. */
  path: string
  /** Other addresses that return the same. */
  aliases?: string[]
  /**
   * Who may use this address. "open": everybody. "member": only with a valid token. "team": only with the token of
   * the team's owner. Others get "Access denied."
   */
  needs: 'open' | 'member' | 'team'
  /** Teams with these codes are refused. "-" means a team without a code. */
  refuses?: string
  /** If several routes have the same path, the first one for which this returns true answers. */
  when?: (ask: Ask) => boolean
  answer: (ask: Ask, world: World) => Answer
}

/**
 * Throw this to refuse a request. The reply is then `{"error": text}` with status 200, and nothing may have changed.
 */
export class Refusal extends Error {
  constructor(
    readonly content: unknown,
    readonly beside: object = {},
  ) {
    super(typeof content === 'string' ? content : 'refused')
  }
}
