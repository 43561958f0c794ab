import type { Service } from '../shared'
import type { Team, World } from '../types'
import { currentPeriod, isScoring, lineupPeriod } from '../world/calendar'
import { setLineup } from '../world/lineups'
import { moveBucks } from '../world/orders'
import { moveToLeague } from '../world/registration'
import { Problem, type Input } from './commands'

/** Changes fields of a member. The input is for example {"id": 5001, "set": {"trades": 0, "league": "X"}}. */
export function member({ world }: Service, { id, set }: Input): void {
  const found = world.members.get(Number(id))
  if (!found) throw new Problem('unknown member')
  const { fantasybucks, ...changes } = checked(found, set)
  if (typeof fantasybucks === 'number')
    moveBucks(world, found, fantasybucks - found.fantasybucks, 'Correction')
  Object.assign(found, changes)
}

/**
 * Changes fields of a team, and its current lineup. The input is for example {"id": "1501", "set": {"code": "B",
 * "lineup": [...]}}.
 */
export function team({ world }: Service, { id, set }: Input): void {
  const found = world.teams.get(String(id))
  if (!found) throw new Problem('unknown team')
  const { lineup, ...fields } = (set ?? {}) as Input
  const golfers = lineup === undefined ? null : golfersOf(world, lineup)
  const changes = checked(found, fields) as Partial<Team>
  if (changes.code && !/^[ABCDHMRSU]?$/.test(changes.code)) throw new Problem('unknown code')
  if (changes.league && !world.leagues.has(changes.league)) throw new Problem('unknown league')

  if (changes.league !== undefined && changes.league !== found.league) {
    moveToLeague(world, found, world.leagues.get(changes.league ?? '') ?? null)
  }
  if (golfers) {
    // While golfers play, change the lineup that is being scored. Members can't do that by trading.
    const current = currentPeriod(world)
    setLineup(world, found.id, isScoring(world, current) ? current : lineupPeriod(world), golfers)
  }
  Object.assign(found, changes)
}

function golfersOf(world: World, lineup: unknown): string[] {
  const right =
    Array.isArray(lineup) && lineup.length === 6 && lineup.every((id) => id === '' || world.golfers.has(id))
  if (!right) throw new Problem('a lineup is six golfer ids, "" for an empty slot')
  return lineup
}

/**
 * Checks that the record has these fields and that their types stay the same. A text instead of a number would make
 * later sums wrong.
 */
function checked(record: object, set: unknown): Input {
  if (typeof set !== 'object' || set === null) throw new Problem('set is a record of fields')
  for (const [name, value] of Object.entries(set)) {
    if (!Object.hasOwn(record, name) || name === 'id') throw new Problem(`there is no field ${name} to set`)
    const held = (record as Input)[name]
    if (held !== null && value !== null && typeof value !== typeof held) {
      throw new Problem(`${name} cannot be ${JSON.stringify(value)}`)
    }
  }
  return set as Input
}
