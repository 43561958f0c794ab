import type { Marked } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import { pointsOf, type ScoredGolfer } from '@/components/live/scoredGolfer'
import type { MatchupTeam } from './boxscoreRecord'

type Id = number | string

/** A golfer of the tournament. All lists on the screen contain the same record, so that a change shows everywhere. */
export interface TournamentGolfer extends ScoredGolfer, Marked {}

/** A team of the matchup. Some of its golfers may play in another tournament. */
export interface TournamentTeam {
  id: Id
  name: string
  lineup: Place[]
}

export interface Place {
  playerid?: Id
  /** True if Benchsafe covers the golfer in this lineup. */
  isCovered: boolean
}

/** A row of the tournament screen: a golfer and their points. */
export interface TournamentRow {
  golfer: TournamentGolfer
  isCovered: boolean
  /** The golfer's points for the team, which may differ from their own if Benchsafe covers them. */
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

/** Lists those golfers of a team who play in this tournament, in the order of the lineup. */
export const teamRows = ({ lineup }: TournamentTeam, golfers: TournamentGolfer[]): TournamentRow[] =>
  lineup.flatMap(({ playerid, isCovered }) => {
    const golfer = golfers.find(({ id }) => sameId(id, playerid))
    return golfer ? [rowOf(golfer, isCovered)] : []
  })

/** Lists golfers by points, then by salary. Golfers who don't play this week are left out. */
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

/** Returns the golfer's points. If the server sent no total, adds up the points in the statistics. */
function scoreOf({ total, stats = [] }: TournamentGolfer): number | undefined {
  const lines = stats.flatMap(({ abbr, value }) => (abbr === 'Points' && Number(value)) || [])
  return total ?? (lines.length ? lines.reduce((sum, one) => sum + one) : undefined)
}
