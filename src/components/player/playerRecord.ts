import { isRecord, records } from '@/app/readers'

/** A golfer. Some numbers are still texts, as the server sent them: read them with `amount()` or `count()`. */
export interface Player {
  id: number | string
  /** Last name first: "Marsh, Alden". */
  name: string
  /** Salary in millions. */
  salary?: number | string
  /** The address of the photo; empty if there is none. */
  photo?: string
  position?: string
  /** Short name of the golfer's professional team. "", "FA" and texts that begin with "-" mean that there is none. */
  team?: string
  /** How many percent of all teams have this golfer. */
  owned?: number | string
  headline?: string
  /** Points in the current period. "" and "-" mean that there are none yet. */
  total?: number | string
  status?: PlayerStatus
  /** True if the golfer can't be traded now. */
  locked?: boolean
  [field: string]: unknown
}

/** Facts about the golfer, such as `injured`. The value is a headline, or true if there is no text. */
export interface PlayerStatus {
  injured?: string | true
  /** Set if the golfer doesn't play in this period. */
  bye?: string | true
  news?: string | true
  /** Set if the team's Benchsafe covers the golfer. */
  protected?: string | true
  [key: string]: string | true | undefined
}

/** Turns the server's list of facts into an object with a key for each. An object stays as it is. */
export function readStatus(status: unknown): PlayerStatus | undefined {
  if (!Array.isArray(status) && !(isRecord(status) && typeof status.name === 'string')) {
    return isRecord(status) ? (status as PlayerStatus) : undefined
  }
  const entries = records(status)
  return Object.fromEntries(
    entries.flatMap(({ name, headline, message }) => {
      const key = statusKey(name)
      return key ? [[key, String(headline || message || '') || true]] : []
    }),
  )
}

/** Turns "Injured" into `injured` and "Day-to-Day" into `dayto`. */
function statusKey(name: unknown): string {
  if (name === 'Benchsafe') return 'protected'
  return typeof name === 'string' ? name.replace('-', '').replace(/\W.*$/s, '').toLowerCase() : ''
}

/** True if the text names a professional team. */
export function hasTeam(team: string | null | undefined): team is string {
  const key = team?.trim() ?? ''
  return !key.startsWith('-') && !['', 'fa'].includes(key.replace(/\W/g, '').toLowerCase())
}

/** Reads a golfer from a server reply. */
export const readPlayer = (data: object): Player => {
  const { status, ...player } = data as Player
  if (player.name?.trim() === '') player.name = 'Unnamed golfer'
  const map = readStatus(status)
  return map ? { ...player, status: map } : player
}
