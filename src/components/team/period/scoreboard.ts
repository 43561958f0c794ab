import type { Marked } from '@/app/markChanged'
import { sameId } from '@/app/readers'

type Id = number | string

/** A team in a league's list of scores. */
export interface ListedTeam extends Marked {
  id: Id
  name: string
  disqualified: boolean
  opponent?: Id
  /** Points of the whole season. They decide the order of teams with equal points in this period. */
  total?: number
  /** A short text that is shown in brackets after the team's name. */
  status?: string
}

/** A matchup in the league's list. The leading team comes first. A team without an opponent has its own line. */
export interface ScoreLine<Team extends ListedTeam = ListedTeam> {
  id: string
  teams: Team[]
}

/** Returns a team's points in this period. */
type Points<Team> = (team: Team) => number | undefined

/**
 * Most points first. With equal points, disqualified teams come last; then the season's points, name and id decide.
 */
const byScore =
  <Team extends ListedTeam>(points: Points<Team>) =>
  (a: Team, b: Team): number =>
    (points(b) ?? 0) - (points(a) ?? 0) ||
    Number(a.disqualified) - Number(b.disqualified) ||
    (b.total ?? 0) - (a.total ?? 0) ||
    a.name.localeCompare(b.name) ||
    Number(a.id) - Number(b.id)

/**
 * Makes one line for each matchup. The lines contain the given team records, not copies, so that later changes show
 * at once.
 */
export function pairUp<Team extends ListedTeam>(teams: Team[], points: Points<Team>): ScoreLine<Team>[] {
  const waiting = new Set([...teams].sort(byScore(points)))
  const lines: ScoreLine<Team>[] = []
  for (const team of waiting) {
    waiting.delete(team)
    const opponent = [...waiting].find(({ id }) => sameId(id, team.opponent))
    if (opponent) waiting.delete(opponent)
    lines.push(lineOf(opponent ? [team, opponent] : [team]))
  }
  return lines
}

/**
 * Makes a line for these teams. Its id stays the same when the other team takes the lead, so that the line moves in
 * the list without being drawn again.
 */
export const lineOf = <Team extends ListedTeam>(teams: Team[]): ScoreLine<Team> => ({
  id: teams
    .map(({ id }) => id)
    .sort()
    .join('-'),
  teams,
})

/**
 * Sorts a league's matchups again after points have changed. If the order is still right, it returns the same list.
 * Teams with equal points don't change places.
 */
export function rearrange<Team extends ListedTeam>(
  lines: ScoreLine<Team>[],
  points: Points<Team>,
): ScoreLine<Team>[] {
  for (const { teams } of lines) {
    const [leader, other] = teams
    if (other && (points(other) ?? -1) > (points(leader!) ?? -1)) teams.reverse()
  }
  const compare = byScore(points)
  const sorted = [...lines].sort((a, b) => compare(a.teams[0]!, b.teams[0]!))
  return sorted.some((line, place) => line !== lines[place]) ? sorted : lines
}

export const includesTeam = ({ teams }: Pick<ScoreLine, 'teams'>, id: unknown): boolean =>
  teams.some((team) => sameId(team.id, id))
