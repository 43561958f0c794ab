/**
 * What the stand-in game service is made of. One `World` holds every fact; whatever follows from
 * other facts is computed by the `Season` and never stored.
 */

/** A moment on the server's wall clock (US Pacific), in ms as if that clock read UTC. */
export type Wall = number

export type Code = 'A' | 'B' | 'C' | 'D' | 'H' | 'M' | 'R' | 'S' | 'U' | ''

export interface Window {
  start: Wall
  end: Wall
}

export interface Period {
  /** 1 to 21; 19 to 21 are playoff rounds 1 to 3. */
  number: number
  round: number
  trading: Window
  scoring: Window
  tournaments: string[]
  free: boolean
}

export type ForcedStatus = 'Suspended' | 'Cancelled' | 'Postponed' | null

/** Of one day of a tournament. */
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
  /** Golfers in the field who withdrew before the first tee time, with the reason. */
  withdrawn: Record<string, string>
  forced: ForcedStatus
  /** When a suspended tournament stopped on the play clock. */
  held?: Wall
  /** The one-tournament reply comes without its golfers. */
  hidesField?: boolean
}

export interface Golfer {
  id: string
  name: string
  salary: number
  playoffSalary: number
  /** File under the photo folder, '' when there is none. */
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
  /** League messages: yes, no, barred from posting. */
  league: 'Y' | 'N' | 'X'
  /** News by mail. */
  mail: 'Y' | 'N'
  pass: null | { used: number; renew: boolean; expires: Wall }
  trades: number
  fantasybucks: number
  reviewer: boolean
  deleted: boolean
  /** Requests after which this member's tokens end by themselves. */
  tokenLasts?: number
}

export interface Token {
  text: string
  member: number
  ended: boolean
  /** Ends by itself after so many more requests. */
  left?: number
}

export interface Team {
  id: string
  name: string
  /** Null once the account is gone; its teams play on. */
  member: number | null
  /** Name of an owner without an account, or of the last one: `ownerOf` has the name that others see. */
  first: string
  last: string
  league: string | null
  /** "AV3": division and slot; '' in a league without divisions. */
  slot: string
  code: Code
  protected: boolean
  /** Period from which Benchsafe counts. */
  protectedSince: number
  enteredWithPass: boolean
  certificates: number
  /** Own salary cap, when one was set by hand; division places give theirs by computation. */
  cap: number | null
  disqualified: number[]
  /** Period from which the team plays: one registered later has no earlier results. */
  since: number
  /** Period from which it is in the matchups and tables of its league. */
  joined: number
}

/** Six golfer ids, '' for an empty slot. */
export type Lineup = string[]

export interface League {
  id: string
  name: string
  divisions: boolean
  teams: string[]
  /** Private: to be joined with it alone. */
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
  /** The team on whose board this copy lies. */
  team: string
  id: string
  from: string
  /** Shown when the sending team no longer exists. */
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
  /** What the article's own address answers. */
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
  /** Version of the newest page content that installed apps may fetch; '' for none. */
  content: string
  /** Which odd markup the ad server sends; see routes/ads.ts. */
  ads?: string
}

/** Every fact of the season. `reset` builds it from a scene and a seed. */
export interface World {
  seed: number
  scene: string
  /** Wall clock of a faked device, or null for the real time. */
  clock: { wall: Wall; real: number } | null
  switches: Switches
  /** First day of the season's first week: where the scene has put the calendar. */
  monday: Wall
  /** The play clock showed `from` when the server's showed `since`, and has run at `speed` from then on. */
  play: { speed: number; from: Wall; since: Wall }
  periods: Period[]
  tournaments: Map<string, Tournament>
  golfers: Map<string, Golfer>
  members: Map<number, Member>
  tokens: Map<string, Token>
  teams: Map<string, Team>
  /** Team id to period number to lineup; a period without one takes the last before it. */
  lineups: Map<string, Map<number, Lineup>>
  leagues: Map<string, League>
  buddies: BuddyLeague[]
  sales: Sale[]
  /** "SKU|store transaction" to the sale that recorded it. */
  ledger: Map<string, Sale>
  /** "member|sale": what a member has been told to name when a lineup is saved. */
  receipts: Map<string, Sale>
  /** "address|transaction number" to the reply it led to. */
  transactions: Map<string, object>
  bucks: BucksRow[]
  messages: Message[]
  golferNews: GolferArticle[]
  gameNews: GameArticle[]
  posts: Post[]
  subscriptions: Map<string, Subscription>
  outbox: { contact: object[]; ads: object[]; pushes: { to: string; payload: object }[] }
  /** What the next sign-in, roster and report replies announce. */
  announcement: unknown
}

// ---------------------------------------------------------------- addresses

export interface Ask {
  method: 'GET' | 'POST'
  /** Decoded path without its final slash. */
  path: string
  /** Named parts of the path: `:team`, `:golfer` ... */
  parts: Record<string, string>
  /** Query and form fields in the order they were sent. */
  params: URLSearchParams
  json?: unknown
  headers: Record<string, string>
  /** Whose live token `a` is. */
  member: Member | null
  /** The member's team named by the path or by `team`; set for addresses that need one. */
  team: Team | null
}

/** A plain record is sent as JSON in the envelope (`current` is added to it). */
export type Answer =
  | { [field: string]: unknown }
  | { raw: unknown; type?: string; status?: number; headers?: Record<string, string | string[]> }

export interface Route {
  method: 'GET' | 'POST'
  /** "/golf/razevivez/team/:team/mock"; a final slash is optional in requests. */
  path: string
  /** Further addresses with the same reply. */
  aliases?: string[]
  /**
   * 'open' answers anybody, 'member' needs a live token, 'team' a live token that owns the team.
   * Refused requests get "Access denied." before the handler runs.
   */
  needs: 'open' | 'member' | 'team'
  /** Team codes that this address refuses; "-" stands for a team without one. */
  refuses?: string
  /** Decides between routes that share a path ("action" is "count"). First match wins. */
  when?: (ask: Ask) => boolean
  answer: (ask: Ask, world: World) => Answer
}

/** Thrown by any handler: becomes `{"error": text}` with status 200, and nothing has changed. */
export class Refusal extends Error {
  constructor(
    readonly content: unknown,
    readonly beside: object = {},
  ) {
    super(typeof content === 'string' ? content : 'refused')
  }
}
