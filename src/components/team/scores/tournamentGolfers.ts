import type { Marked } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import { pointsOf, type ScoredGolfer } from '@/components/live/scoredGolfer'
import type { MatchupTeam } from './boxscoreRecord'

type Id = number | string

/** A golfer of the tournament, one record for all lists that name him. */
export interface TournamentGolfer extends ScoredGolfer, Marked {}

/** A team of the matchup, with its golfers whether they play here or not. */
export interface TournamentTeam {
  id: Id
  name: string
  lineup: Place[]
}

export interface Place {
  playerid?: Id
  /** Benchsafe covers him in this lineup. */
  isCovered: boolean
}

/** A golfer in a list of the screen. */
export interface TournamentRow {
  golfer: TournamentGolfer
  isCovered: boolean
  /** What he brings his team, or would bring. */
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

/** A team's golfers who play in the tournament, as they stand in its lineup. */
export const teamRows = ({ lineup }: TournamentTeam, golfers: TournamentGolfer[]): TournamentRow[] =>
  lineup.flatMap(({ playerid, isCovered }) => {
    const golfer = golfers.find(({ id }) => sameId(id, playerid))
    return golfer ? [rowOf(golfer, isCovered)] : []
  })

/** Most points first, then the dearest. Who has a week off leads nothing. */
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

/** Where no total came, the lines of his points tell it. */
function scoreOf({ total, stats = [] }: TournamentGolfer): number | undefined {
  const lines = stats.flatMap(({ abbr, value }) => (abbr === 'Points' && Number(value)) || [])
  return total ?? (lines.length ? lines.reduce((sum, one) => sum + one) : undefined)
}
