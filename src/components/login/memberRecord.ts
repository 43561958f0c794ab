/** The signed-in member. The record changes in place, since services and screens keep a reference to it. */
export interface Member {
  id?: number | string
  /** The number shown to the member. */
  memberid?: number | string
  token?: string
  email?: string
  /** Neither this nor `answer` is ever stored on the device. */
  password?: string
  hint?: string
  answer?: string
  firstname?: string
  lastname?: string
  address?: Partial<Record<'address' | 'city' | 'state' | 'postalcode' | 'country' | 'homephone', string>>
  city?: string
  state?: string
  country?: string
  /** `league`: "N" for no league messages, "X" for a member who is barred from them. `qor`: "Y" for marketing mail. */
  messages?: { league?: string; qor?: string }
  seasonpass: boolean
  /** The number of prepaid trades. */
  trades: number
  fantasybucks: number
  subscription?: Subscription[]
  /** The member reviews this app for an app store. */
  reviewer?: boolean
  teams?: Team[]
  /** When the app last asked for this record, in ms on the device's clock. */
  lastChecked?: number
  [field: string]: unknown
}

export interface Subscription {
  name?: string
  active: boolean
  renew: boolean
  expires?: string
  [field: string]: unknown
}

/** One of the member's teams in this game. */
export interface Team {
  id: number | string
  name?: string
  game?: number | string
  leagueid?: number | string
  /** Access code: see access.ts. */
  code?: string
  /** The team was entered with the member's Season Pass. */
  seasonpass?: boolean
  /** The team has Benchsafe. */
  protected?: boolean
  /** Number of certificates, each for a whole new lineup. */
  tradecerts?: number
  /** The team's own salary cap, in millions. */
  razevivez?: number
  /** The latest period that is included in `points`, `rank` and `record`. */
  week?: number | string
  points?: { week?: number; total?: number }
  /** Among all teams: `number` by the season's points, `week` by the period's. */
  rank?: { league?: number; division?: number; number?: number; week?: number }
  record?: { wins?: number; losses?: number; ties?: number }
  [field: string]: unknown
}
