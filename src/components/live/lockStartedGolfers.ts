import { records } from '@/app/readers'
import type { Reply } from '@/app/request'
import { hasTeam, type Player } from '@/components/player/playerRecord'

/** The golfers and teams that have begun to play in a period. */
export interface Started {
  golfers: string[]
  /** Names of professional teams. Golf has none. */
  teams: string[]
}

/** A golfer, or a place in a lineup that can be locked. */
export interface Lockable extends Partial<Pick<Player, 'id' | 'team' | 'locked'>> {
  /** The golfer in this place of the saved lineup; false if the place is empty there. */
  original?: Pick<Player, 'id' | 'team'> | false
}

/** Reads the feed with the live points of all golfers. */
export function readStartedGolfers({ event, player }: Reply): Started {
  const teams = records(event)
    .filter(({ STATUS }) => STATUS !== 'Cancelled')
    .flatMap(({ team }) => records(team).map(({ TEAMNAME }) => TEAMNAME as string))
    .filter(hasTeam)
  const golfers = records(player)
    // A golfer gets points with the first stroke, even if they are only "-".
    .filter(
      (golfer) => hasPoints(golfer.total) || hasPoints(golfer.protected) || isIn(teams, golfer.TEAMNAME),
    )
    .map(({ RPPLAYERID }) => String(RPPLAYERID))
  return { golfers, teams }
}

const hasPoints = (points: unknown) => points !== undefined && points !== null
const isIn = (teams: string[], team: unknown) => teams.includes(team as string)

/**
 * Locks the golfers who have begun to play and unlocks the others. A place in a lineup is locked if the golfer who
 * would leave it has begun, not the golfer picked as a replacement. Returns the number of changes.
 */
export function lockStartedGolfers(items: Lockable[], { golfers, teams }: Started): number {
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
