import type { Marked } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import { pointsOf, type ScoredGolfer } from '@/components/live/scoredGolfer'
import type { MatchupTeam } from './boxscoreRecord'

type Id = number | string

/** A golfer of the tournament. All lists hold the same record. */
export interface TournamentGolfer extends ScoredGolfer, Marked {}

/** A team of the matchup. Not all of its golfers need to play in the tournament. */
export interface TournamentTeam {
  id: Id
  name: string
  lineup: Place[]
}

export interface Place {
  playerid?: Id
  /** Benchsafe covers the golfer in this lineup. */
  isCovered: boolean
}

/** A row of the screen. */
export interface TournamentRow {
  golfer: TournamentGolfer
  isCovered: boolean
  /** The points that the golfer brings a team. */
  points?: number
}

export const readTeam = ({ id, name, roster = [] }: MatchupTeam): TournamentTeam => ({
  id,
  name,
  lineup: roster.map(({ player, status }) => ({
    playerid: player?.id,
    isCovered: !!(status?.protected ?? player?.status?.protected),
  })),
})

const rowOf = (golfer: TournamentGolfer, isCovered = false): TournamentRow => ({
  golfer,
  isCovered,
  points: pointsOf(golfer, isCovered),
})

/** A team's golfers who play in the tournament, in the order of its lineup. */
export const teamRows = ({ lineup }: TournamentTeam, golfers: TournamentGolfer[]): TournamentRow[] =>
  lineup.flatMap(({ playerid, isCovered }) => {
    const golfer = golfers.find(({ id }) => sameId(id, playerid))
    return golfer ? [rowOf(golfer, isCovered)] : []
  })

/** Most points first, then the highest salary. Leaves out golfers with a bye. */
export const leaderRows = (golfers: TournamentGolfer[]): TournamentRow[] =>
  golfers
    .filter(({ status }) => !status?.bye)
    .sort(
      (a, b) =>
        (scoreOf(b) ?? -Infinity) - (scoreOf(a) ?? -Infinity) ||
        (b.salary ?? 0) - (a.salary ?? 0) ||
        Number(a.id) - Number(b.id),
    )
    .map((golfer) => rowOf(golfer))

/** Adds the total up from the statistics if the server sent none. */
function scoreOf({ total, stats = [] }: TournamentGolfer): number | undefined {
  const lines = stats.flatMap(({ abbr, value }) => (abbr === 'Points' && Number(value)) || [])
  return total ?? (lines.length ? lines.reduce((sum, one) => sum + one) : undefined)
}
