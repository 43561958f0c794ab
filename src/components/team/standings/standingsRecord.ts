import type { Marked } from '@/app/markChanged'
import { count, figure, idOf, isRecord, list, records, withFigures } from '@/app/readers'
import type { Reply } from '@/app/request'
import { isDisqualified } from '@/components/live/liveRecord'

type Id = number | string

/** The server's names for the league's table and for the best 100 teams of a period. */
export type TableKind = 'standings' | 'week'

/** The table of a league, or the best 100 teams of a period. */
export interface StandingsReport {
  standings?: StandingsTable
  /** The member's buddies. */
  buddies?: StandingsTable
  /** The row of the selected team, even if it isn't one of the best 100. */
  individual?: StandingsRow
  /** All playoff leagues. The server sends them only with the best 100 teams of a playoff round. */
  playoffs?: { league: PlayoffLeague[] }
  /**
   * When the server's reply arrived, in ms on the device's clock. While the server can't be reached, this may be long
   * ago.
   */
  arrived: number
}

interface PlayoffLeague {
  id: Id
  name: string
}

interface StandingsTable {
  /**
   * The week or playoff round; 0 before the season. The server sends an earlier one if the requested report doesn't
   * exist yet.
   */
  week?: number
  /** Number of the playoff round; 0 or missing in the regular season. */
  playoffs?: number
  /** Id and name of the league or playoff league. */
  id?: Id
  name?: string
  teams: StandingsRow[]
}

export interface StandingsRow {
  id: Id
  name: string
  /** First and last name of the team's owner. */
  first?: string
  last?: string
  /** A short text that is shown in brackets after the team's name. */
  status?: string
  /** The team's division and its place there: "AV3" is place 3 in the division "AV". */
  code?: string
  leagueid?: Id
  playoffid?: Id
  /** Name of the playoff league. */
  bracket?: string
  /** Points in this period. */
  week?: number
  /** Points in the whole season, or in the playoffs once they have started. */
  total?: number
  /** The team's place in the league. Among the best 100 teams, its place in this period. */
  rank?: number
  divrank?: number
  /** The team's place in the season. Only set among the best 100 teams. */
  overall?: number
  wins?: number
  losses?: number
  ties?: number
  /** "W2" after two wins in a row. */
  streak?: string
  /** Id of the opponent in this period. */
  opponent?: Id
  disqualified: boolean
}

/** A team's row on the screen. If it is in several lists, they share this record. */
export interface TableRow extends StandingsRow, Marked {}

/** All matchups of the selected team in this season. */
export interface ScheduleReport {
  matchups: Matchup[]
  /** The team's wins, losses and points so far. `total` includes the playoffs. */
  latest?: { wins?: number; losses?: number; ties?: number; total?: number }
  arrived: number
}

export interface Matchup {
  period: number
  /** Number of the playoff round; missing in the regular season. */
  playoffs?: number
  /** "Win", "Loss", "Tie", "In Progress" or another word. Missing until the period starts. */
  result?: string
  /** The team's points in this period. */
  total?: number
  opponent?: { id: Id; name: string; code?: string; first?: string; last?: string; total?: number }
}

type Fields = Record<string, unknown>

export const readStandings = ({ standings, buddies, individual, playoffs }: Reply): StandingsReport => ({
  ...(isRecord(standings) && { standings: readTable(standings) }),
  ...(isRecord(buddies) && { buddies: readTable(buddies) }),
  ...(isRecord(individual) && { individual: readRow(individual) }),
  ...(isRecord(playoffs) && { playoffs: { league: list(playoffs.league as PlayoffLeague[]) } }),
  arrived: Date.now(),
})

const readTable = ({ week, playoffs, id, name, teams }: Fields): StandingsTable => ({
  week: figure(week),
  playoffs: figure(playoffs),
  id: idOf(id),
  name: name as string,
  teams: records(teams).map(readRow),
})

function readRow({ opponent, disqualified, ...data }: Fields): StandingsRow {
  const row = withFigures(data, 'week', 'total', 'rank', 'divrank', 'overall', 'wins', 'losses', 'ties')
  return {
    ...(row as unknown as StandingsRow),
    opponent: idOf(opponent),
    disqualified: isDisqualified(disqualified),
  }
}

export const readSchedule = ({ matchups, latest }: Reply): ScheduleReport => ({
  matchups: records(matchups).map(({ opponent, ...data }) => ({
    ...(withFigures(data, 'playoffs', 'total') as object),
    period: count(data.period),
    ...(isRecord(opponent) && { opponent: withFigures(opponent, 'total') as Matchup['opponent'] }),
  })),
  ...(isRecord(latest) && { latest: withFigures(latest, 'wins', 'losses', 'ties', 'total') }),
  arrived: Date.now(),
})

/** Returns the last period that has points or a result. */
export const lastPlayed = ({ matchups }: ScheduleReport): number =>
  Math.max(
    0,
    ...matchups.filter(({ total, result }) => total !== undefined || result).map(({ period }) => period),
  )
