import { whole } from '@/app/numbers'
import { isActive } from '@/components/login/access'
import type { Team } from '@/components/login/memberRecord'

interface Standing {
  /** Wins and losses, for example "5-3". With ties: "5-3-1". */
  record?: string
  points?: string
  unit?: string
}

/** The texts beside a team's name: wins, losses and points. In the playoffs only points. */
export function teamStanding(team: Team, inPlayoffs: unknown): Standing {
  const total = team.points?.total
  const points = total === undefined ? undefined : whole(total)
  if (!isActive(team)) return {}
  if (inPlayoffs) return points ? { points, unit: 'playoffs' } : {}
  if (!team.record) return points ? { points, unit: total === 1 ? 'point' : 'points' } : {}
  return { record: winsAndLosses(team.record), ...(points && { points, unit: 'pts' }) }
}

/** Formats wins, losses and ties: "5-3" or "5-3-1". */
export const winsAndLosses = ({ wins = 0, losses = 0, ties = 0 }: NonNullable<Team['record']>): string =>
  [wins, losses, ...(ties > 0 ? [ties] : [])].map(whole).join('-')
