import type { Marked } from '@/app/markChanged'
import { count, figure, idOf, isRecord, list, withFigures } from '@/app/readers'
import type { Reply } from '@/app/request'
import { isDisqualified } from '@/components/live/liveRecord'

type Id = number | string

/** The server's names for the league's table and for the best 100 teams of a period. */
export type TableKind = 'standings' | 'week'

/** The table of a league, or the best 100 teams of a period. */
export interface StandingsReport {
  standings?: StandingsTable
  /** The member's buddy league. */
  buddies?: StandingsTable
  /** The selected team's row, also if it isn't among the best 100. */
  individual?: StandingsRow
  /** All playoff leagues. Come with the best 100 teams of a playoff round. */
  playoffs?: { league: PlayoffLeague[] }
  /** When the reply came from the server, in ms on the device's clock. Old copies are used while the network fails. */
  arrived: number
}

interface PlayoffLeague {
  id: Id
  name: string
}

interface StandingsTable {
  /** 0 before the season. An earlier period than the requested one while the server has no report on that. */
  week?: number
  /** Playoff round, 0 in the regular season; may be absent. */
  playoffs?: number
  /** Id and name of the league, or of the playoff league. */
  id?: Id
  name?: string
  teams: StandingsRow[]
}

export interface StandingsRow {
  id: Id
  name: string
  /** Names of the owner. */
  first?: string
  last?: string
  /** A short text that is shown in brackets after the name. */
  status?: string
  /** Division and place in it: "AV3". */
  code?: string
  leagueid?: Id
  playoffid?: Id
  /** Name of the playoff league. */
  bracket?: string
  /** Points of the period. */
  week?: number
  /** Points of the season, or of the playoffs. */
  total?: number
  /** Place in the league; among the best 100, the place in the period. */
  rank?: number
  divrank?: number
  /** Among the best 100: the place in the season. */
  overall?: number
  wins?: number
  losses?: number
  ties?: number
  /** "W2" after two wins in a row. */
  streak?: string
  /** The period's opponent. */
  opponent?: Id
  disqualified: boolean
}

/** A team in a table on the screen. All lists hold the same record. */
export interface TableRow extends StandingsRow, Marked {}

/** The selected team's matchups of the season. */
export interface ScheduleReport {
  matchups: Matchup[]
  /** The record to date. `total` includes the playoffs. */
  latest?: { wins?: number; losses?: number; ties?: number; total?: number }
  arrived: number
}

export interface Matchup {
  period: number
  /** Playoff round; absent in the regular season. */
  playoffs?: number
  /** "Win", "Loss", "Tie", "In Progress" or another word; absent before the period starts. */
  result?: string
  /** The team's points. */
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

const records = (value: unknown) => list<unknown>(value).filter(isRecord)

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

/** The last period that has points or a result. */
export const lastPlayed = ({ matchups }: ScheduleReport): number =>
  Math.max(
    0,
    ...matchups.filter(({ total, result }) => total !== undefined || result).map(({ period }) => period),
  )
