import { isRecord, list } from '@/app/readers'

/** A golfer. Numbers stay as the server sent them: whoever shows one reads it. */
export interface Player {
  id: number | string
  /** Last name first: "Marsh, Alden". */
  name: string
  /** Price in millions. */
  salary?: number | string
  /** Address of the photo; empty without one. */
  photo?: string
  position?: string
  /** Professional team; "", "FA" and what begins with "-" mean none. */
  team?: string
  /** Percent of the teams that hold the golfer. */
  owned?: number | string
  headline?: string
  /** Points in the current period; "" and "-" mean none yet. */
  total?: number | string
  status?: PlayerStatus
  /** May not be traded now. */
  locked?: boolean
  [field: string]: unknown
}

/** What there is to know about a golfer: under each key a headline, or true where there are no words. */
export interface PlayerStatus {
  injured?: string | true
  /** Doesn't play in this period. */
  bye?: string | true
  news?: string | true
  /** Covered by the team's Benchsafe. */
  protected?: string | true
  [key: string]: string | true | undefined
}

/** The server's list of status entries as a map; a map that was made before stays as it is. */
export function readStatus(status: unknown): PlayerStatus | undefined {
  if (!Array.isArray(status) && !(isRecord(status) && typeof status.name === 'string')) {
    return isRecord(status) ? (status as PlayerStatus) : undefined
  }
  const entries = list<unknown>(status).filter(isRecord)
  return Object.fromEntries(
    entries.flatMap(({ name, headline, message }) => {
      const key = statusKey(name)
      return key ? [[key, String(headline || message || '') || true]] : []
    }),
  )
}

/** "Injured" is `injured`, "Day-to-Day" `dayto`. */
function statusKey(name: unknown): string {
  if (name === 'Benchsafe') return 'protected'
  return typeof name === 'string' ? name.replace('-', '').replace(/\W.*$/s, '').toLowerCase() : ''
}

/** Does the key of a professional team name one? */
export function hasTeam(team: string | null | undefined): team is string {
  const key = team?.trim() ?? ''
  return !key.startsWith('-') && !['', 'fa'].includes(key.replace(/\W/g, '').toLowerCase())
}

/** The golfer of a reply. */
export const readPlayer = (data: object): Player => {
  const { status, ...player } = data as Player
  const map = readStatus(status)
  return map ? { ...player, status: map } : player
}
