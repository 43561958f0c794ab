import { sameId } from '@/app/readers'
import type { LeagueTeam, ScoredTeam } from './boxscoreRecord'

/** A matchup of the league, whoever leads first. A team without an opponent stands alone. */
export interface ScoreLine {
  id: string
  teams: ScoredTeam[]
}

/** Most points first; of equals, who is in the running, then by name. */
const byScore = (a: ScoredTeam, b: ScoredTeam): number =>
  (b.total ?? 0) - (a.total ?? 0) ||
  Number(a.disqualified) - Number(b.disqualified) ||
  a.name.localeCompare(b.name)

/** The teams of a league as matchups. The lines hold the given records: a change of one shows there. */
export function pairUp(teams: LeagueTeam[]): ScoreLine[] {
  const waiting = new Set([...teams].sort(byScore))
  const lines: ScoreLine[] = []
  for (const team of waiting) {
    waiting.delete(team)
    const opponent = [...waiting].find(({ id }) => sameId(id, team.opponent))
    if (opponent) waiting.delete(opponent)
    lines.push(lineOf(opponent ? [team, opponent] : [team]))
  }
  return lines
}

/** The id stays the same whoever leads. */
export const lineOf = (teams: ScoredTeam[]): ScoreLine => ({
  id: teams
    .map(({ id }) => id)
    .sort()
    .join('-'),
  teams,
})

/** The lines in order after points have changed; the same list when it still is. Only who is truly ahead leads. */
export function rearrange(lines: ScoreLine[]): ScoreLine[] {
  for (const { teams } of lines) {
    const [leader, other] = teams
    if (other && (other.total ?? -1) > (leader!.total ?? -1)) teams.reverse()
  }
  const sorted = [...lines].sort((a, b) => byScore(a.teams[0]!, b.teams[0]!))
  return sorted.some((line, place) => line !== lines[place]) ? sorted : lines
}

export const holds = ({ teams }: ScoreLine, id: unknown): boolean => teams.some((team) => sameId(team.id, id))
