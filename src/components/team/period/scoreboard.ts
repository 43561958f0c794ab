import type { Marked } from '@/app/markChanged'
import { sameId } from '@/app/readers'

type Id = number | string

/** A team of a league in a period. */
export interface Rival extends Marked {
  id: Id
  name: string
  disqualified: boolean
  opponent?: Id
  /** Points of the season: they order teams that are level in the period. */
  total?: number
  /** A short text for brackets behind the name. */
  status?: string
}

/** A matchup of the league, the leading team first. A team without an opponent has a line of its own. */
export interface ScoreLine<Team extends Rival = Rival> {
  id: string
  teams: Team[]
}

/** Reads a team's points of the period. */
type Points<Team> = (team: Team) => number | undefined

/** Most points first; disqualified teams come after others with as many; then by season's points, name and id. */
const byScore =
  <Team extends Rival>(points: Points<Team>) =>
  (a: Team, b: Team): number =>
    (points(b) ?? 0) - (points(a) ?? 0) ||
    Number(a.disqualified) - Number(b.disqualified) ||
    (b.total ?? 0) - (a.total ?? 0) ||
    a.name.localeCompare(b.name) ||
    Number(a.id) - Number(b.id)

/** Pairs the teams of a league up as matchups. The lines hold the given records, so that changes show at once. */
export function pairUp<Team extends Rival>(teams: Team[], points: Points<Team>): ScoreLine<Team>[] {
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

/** The line's id doesn't depend on the order of the teams. */
export const lineOf = <Team extends Rival>(teams: Team[]): ScoreLine<Team> => ({
  id: teams
    .map(({ id }) => id)
    .sort()
    .join('-'),
  teams,
})

/**
 * Orders the lines again after points have changed; gives back the same list when the order holds. Teams that are
 * level keep their order.
 */
export function rearrange<Team extends Rival>(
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

export const holds = ({ teams }: Pick<ScoreLine, 'teams'>, id: unknown): boolean =>
  teams.some((team) => sameId(team.id, id))
