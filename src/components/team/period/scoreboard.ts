import { sameId } from '@/app/readers'

type Id = number | string

/** A team of a league in a period. */
export interface Rival {
  id: Id
  name: string
  disqualified: boolean
  opponent?: Id
  /** Decides between teams that are level in the period. */
  total?: number
  /** A short text for brackets behind the name. */
  status?: string
  /** The points have just changed. */
  changed?: boolean
  fell?: boolean
}

/** A matchup of the league, whoever leads first. A team without an opponent stands alone. */
export interface ScoreLine<Team extends Rival = Rival> {
  id: string
  teams: Team[]
}

type Points<Team> = (team: Team) => number | undefined

/** Most points first; of equals, who is in the running, then by season, name and id. */
const byScore =
  <Team extends Rival>(points: Points<Team>) =>
  (a: Team, b: Team): number =>
    (points(b) ?? 0) - (points(a) ?? 0) ||
    Number(a.disqualified) - Number(b.disqualified) ||
    (b.total ?? 0) - (a.total ?? 0) ||
    a.name.localeCompare(b.name) ||
    Number(a.id) - Number(b.id)

/**
 * The teams of a league as matchups; `points` tells where a team has those of the period. The lines hold the given
 * records: a change of one shows there.
 */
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

/** The id stays the same whoever leads. */
export const lineOf = <Team extends Rival>(teams: Team[]): ScoreLine<Team> => ({
  id: teams
    .map(({ id }) => id)
    .sort()
    .join('-'),
  teams,
})

/** The lines in order after points have changed; the same list when it still is. Only who is truly ahead leads. */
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
