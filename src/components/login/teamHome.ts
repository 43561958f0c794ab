import { followsScoring } from './access'
import type { Team } from './memberRecord'

interface Season {
  isTrading: unknown
  period: unknown
}

/** Address of the screen on which a team opens: its scores while a period is played, otherwise its lineup. */
export function teamHome(team: Team, { isTrading, period }: Season): string {
  const tab = !isTrading && period && followsScoring(team) ? 'boxscore' : 'roster'
  return `/member/team/${encodeURIComponent(team.id)}/${tab}`
}
