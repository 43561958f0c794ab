import type { Lineup, World } from '../types'

export const SLOTS = ['B1', 'B2', 'B3', 'B4', 'B5', 'B6']
export const CAP = 100

export const NOBODY: Lineup = SLOTS.map(() => '')

/** Returns a team's lineup for a period. If the team hasn't changed it since an earlier period, returns that one. */
export function lineupOf(world: World, team: string, period: number): Lineup {
  const lineups = world.lineups.get(team)
  for (let number = period; lineups && number > 0; number--) {
    const lineup = lineups.get(number)
    if (lineup) return lineup
  }
  return NOBODY
}

export function setLineup(world: World, team: string, period: number, lineup: Lineup): void {
  const lineups = world.lineups.get(team) ?? new Map<number, Lineup>()
  world.lineups.set(team, lineups.set(period, lineup))
}

export function costOf(world: World, lineup: Lineup): number {
  const tenths = lineup.reduce((sum, id) => sum + Math.round((world.golfers.get(id)?.salary ?? 0) * 10), 0)
  return tenths / 10
}
