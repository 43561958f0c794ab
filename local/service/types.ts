/**
 * The types of the stand-in game service. `World` contains only facts, such as lineups. `Season` computes what
 * follows from them, such as standings, for each reply.
 */

/** A time on the server's clock, which shows US Pacific time. In ms, counted as if that time were UTC. */
export type Wall = number

export type Code = 'A' | 'B' | 'C' | 'D' | 'H' | 'M' | 'R' | 'S' | 'U' | ''

export interface Window {
  start: Wall
  end: Wall
}

export interface Period {
  /** 1 to 18 are the weeks of the season; 19 to 21 are the playoff rounds 1 to 3. */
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
  /**
   * Golfers who withdrew before the tournament started, with the reason. The keys are their ids, which are also in
   * `field`.
   */
  withdrawn: Record<string, string>
  forced: ForcedStatus
  /** For a suspended tournament, the time at which play stopped. See `World.play`. */
  held?: Wall
  /** True if the reply about this tournament doesn't contain its golfers. */
  hidesField?: boolean
}

export interface Golfer {
  id: string
  name: string
  salary: number
  playoffSalary: number
  /** File name of the golfer's photo. Empty if there is none. */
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
  /** Whether the member takes part in league messages: Y for yes, N for no, X if they may not write any. */
  league: 'Y' | 'N' | 'X'
  /** Whether the member wants news by e-mail. */
  mail: 'Y' | 'N'
  pass: null | { used: number; renew: boolean; expires: Wall }
  trades: number
  fantasybucks: number
  reviewer: boolean
  deleted: boolean
  /** How many requests a new token of this member is good for. Missing if there is no limit. */
  tokenLasts?: number
  /** The member has been signed out on all devices. Tokens from before the service's last start no longer count. */
  signedOut?: boolean
}

export interface Token {
  text: string
  member: number
  ended: boolean
  /** How many more requests the token is good for. Missing if there is no limit. */
  left?: number
}

export interface Team {
  id: string
  name: string
  /**
   * Id of the member who owns the team. Null if they have deleted their account; the team then continues without an
   * owner.
   */
  member: number | null
  /** First name of an owner without an account. `ownerOf` returns the name that other members see. */
  first: string
  last: string
  league: string | null
  /** Code of the team's division and its number there, such as "AV3". Empty in leagues without divisions. */
  slot: string
  code: Code
  protected: boolean
  /** The first period in which Benchsafe protects the team. */
  protectedSince: number
  enteredWithPass: boolean
  certificates: number
  /**
   * The team's salary cap, if somebody has set it with the controls. Otherwise it is computed, because good places in
   * a division earn a higher cap.
   */
  cap: number | null
  disqualified: number[]
  /** The first period in which the team gets points. */
  since: number
  /** The first period in which the team appears in its league's matchups and standings. */
  joined: number
}

/** Ids of the six golfers in a lineup. An empty text is an empty place. */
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
  /** Id of the team that has received the message. If a message goes to several teams, each has its own copy. */
  team: string
  id: string
  from: string
  /** Name of the sending team. It is shown if that team no longer exists. */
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
  /** The full text of the article, for the page at its own address. */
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
  /** Version of the newest web pages that installed apps can download without the store. Empty if there are none. */
  content: string
  /** Selects unusual ad banners, see `routes/ads.ts`. */
  ads?: string
}

/** All facts about the game, such as members, teams and orders. A reset creates them anew. */
export interface World {
  seed: number
  scene: string
  /** Set while a test fakes the device's clock: the faked time, and the real time at which it was set. */
  clock: { wall: Wall; real: number } | null
  switches: Switches
  /** The Monday on which the season begins. It is chosen so that the current scene happens now. */
  monday: Wall
  /**
   * The clock by which golfers play. It showed `from` when the server's clock showed `since`. Since then it runs
   * `speed` times as fast.
   */
  play: { speed: number; from: Wall; since: Wall }
  periods: Period[]
  tournaments: Map<string, Tournament>
  golfers: Map<string, Golfer>
  members: Map<number, Member>
  tokens: Map<string, Token>
  teams: Map<string, Team>
  /** Lineups by team id and period. If a period has none, the team still has the one before. */
  lineups: Map<string, Map<number, Lineup>>
  leagues: Map<string, League>
  buddies: BuddyLeague[]
  sales: Sale[]
  /**
   * Purchases in phones' stores that the game has recorded, with their sales. The keys are such as "T0010|GPA.1234".
   */
  ledger: Map<string, Sale>
  /** Sales that a request may name when it saves the lineup that was paid for. The keys are "member id|sale id". */
  receipts: Map<string, Sale>
  /**
   * Results of orders and changes, so that a repeated request gets the same one. The keys are such as
   * "upgrade|5001|12345678", with the transaction number at the end.
   */
  transactions: Map<string, object>
  bucks: BucksRow[]
  messages: Message[]
  golferNews: GolferArticle[]
  gameNews: GameArticle[]
  posts: Post[]
  subscriptions: Map<string, Subscription>
  outbox: { contact: object[]; ads: object[]; pushes: { to: string; payload: object }[] }
  /** The announcement that the app shows. Replies to a sign-in, a lineup or a report contain it. */
  announcement: unknown
}

// ---------------------------------------------------------------- requests and routes

export interface Ask {
  method: 'GET' | 'POST'
  /** The decoded path of the request, without a slash at the end. */
  path: string
  /** The parts of the path that the route names. For ":team", the key is "team". */
  parts: Record<string, string>
  /** The fields of the query and of the form, in the order in which they were sent. */
  params: URLSearchParams
  json?: unknown
  headers: Record<string, string>
  /** The member whose valid token was sent in the field `a`. */
  member: Member | null
  /** The team that the path or the field `team` names. Null if there is none, or if it isn't the member's. */
  team: Team | null
}

/**
 * What a route returns. An ordinary record is sent as JSON, together with the server's time; `raw` is sent as it is.
 */
export type Answer =
  | { [field: string]: unknown }
  | { raw: unknown; type?: string; status?: number; headers?: Record<string, string | string[]> }

export interface Route {
  method: 'GET' | 'POST'
  /** Path of the address, for example "/golf/razevivez/team/:team/mock". Requests may have a slash at its end. */
  path: string
  /** Other paths that return the same. */
  aliases?: string[]
  /**
   * Who may use this address. "open": everybody. "member": only with a valid token. "team": only with the token of
   * the team's owner. Others get "Access denied."
   */
  needs: 'open' | 'member' | 'team'
  /** Access codes of teams that can't use this address. "-" stands for a team without a code. */
  refuses?: string
  /** If several routes match a request, the first one for which `when` returns true answers. */
  when?: (ask: Ask) => boolean
  answer: (ask: Ask, world: World) => Answer
}

/**
 * Throw this to refuse a request. The reply is `{"error": text}` with status 200. Change nothing before you throw it.
 */
export class Refusal extends Error {
  constructor(
    readonly content: unknown,
    readonly beside: object = {},
  ) {
    super(typeof content === 'string' ? content : 'refused')
  }
}
