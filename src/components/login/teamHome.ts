import { followsScoring } from './access'
import type { Team } from './memberRecord'

interface Season {
  isTrading: unknown
  period: unknown
}

/** The screen on which a team opens: its scores while they are being made, else its lineup. */
export function teamHome(team: Team, { isTrading, period }: Season): string {
  const tab = !isTrading && period && followsScoring(team) ? 'boxscore' : 'roster'
  return `/member/team/${encodeURIComponent(team.id)}/${tab}`
}
