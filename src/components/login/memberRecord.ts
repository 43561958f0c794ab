/** The signed-in member. Services and screens hold on to this record; it changes in place. */
export interface Member {
  id?: number | string
  /** The number shown to the member. */
  memberid?: number | string
  token?: string
  email?: string
  /** In memory only, like the answer. */
  password?: string
  hint?: string
  answer?: string
  firstname?: string
  lastname?: string
  address?: Partial<Record<'address' | 'city' | 'state' | 'postalcode' | 'country' | 'homephone', string>>
  city?: string
  state?: string
  country?: string
  /** `league`: "N" without league messages, "X" barred from them; `qor`: "Y" for news by mail. */
  messages?: { league?: string; qor?: string }
  seasonpass: boolean
  /** Prepaid trades. */
  trades: number
  fantasybucks: number
  subscription?: Subscription[]
  /** Works for an app store. */
  reviewer?: boolean
  teams?: Team[]
  /** When the last sign-in reply arrived, in ms on the device's clock. */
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
  /** What the team may see and do; ask login/access.ts. */
  code?: string
  /** Entered with the member's Season Pass. */
  seasonpass?: boolean
  /** Has Benchsafe. */
  protected?: boolean
  /** Certificates for a whole new lineup. */
  tradecerts?: number
  /** Own salary cap in millions. */
  razevivez?: number
  /** Latest period of `points`, `rank` and `record`. */
  week?: number | string
  points?: { week?: number; total?: number }
  /** `number` and `week`: among all teams, by the season's points and by the period's. */
  rank?: { league?: number; division?: number; number?: number; week?: number }
  record?: { wins?: number; losses?: number; ties?: number }
  [field: string]: unknown
}
