import { isRecord, list } from '@/app/readers'
import type { Reply } from '@/app/request'
import { hasTeam, type Player } from '@/components/player/playerRecord'

/** Who has begun to play in a period. */
export interface Started {
  golfers: string[]
  /** Professional teams; in golf there are none. */
  teams: string[]
}

/** A golfer, or a place in a lineup. */
export interface Lockable extends Partial<Pick<Player, 'id' | 'team' | 'locked'>> {
  /** The golfer whom the server holds in the place; false for an empty place. */
  original?: Pick<Player, 'id' | 'team'> | false
}

/** Of the feed with all that is live of every golfer. */
export function readStarted({ event, player }: Reply): Started {
  const teams = records(event)
    .filter(({ STATUS }) => STATUS !== 'Cancelled')
    .flatMap(({ team }) => records(team).map(({ TEAMNAME }) => TEAMNAME as string))
    .filter(hasTeam)
  const golfers = records(player)
    // Points of any kind, "-" included, come with the first stroke.
    .filter((golfer) => isTold(golfer.total) || isTold(golfer.protected) || isIn(teams, golfer.TEAMNAME))
    .map(({ RPPLAYERID }) => String(RPPLAYERID))
  return { golfers, teams }
}

const isTold = (points: unknown) => points !== undefined && points !== null
const isIn = (teams: string[], team: unknown) => teams.includes(team as string)
const records = (value: unknown) => list<unknown>(value).filter(isRecord)

/**
 * Locks the golfers who have begun to play and unlocks the others. A place is locked by the golfer who would leave it,
 * not by the one picked for it. Returns the number of changes.
 */
export function lockStarted(items: Lockable[], { golfers, teams }: Started): number {
  let changes = 0
  for (const item of items) {
    const { id, team }: Lockable = item.original === undefined ? item : item.original || {}
    const isLocked = golfers.includes(String(id)) || isIn(teams, team)
    if (isLocked === !!item.locked) continue
    item.locked = isLocked
    changes++
  }
  return changes
}
