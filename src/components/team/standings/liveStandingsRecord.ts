import { figure, idOf, isRecord, records } from '@/app/readers'
import type { Reply } from '@/app/request'
import { readTournament, type ScheduleEvent } from '@/components/player/scheduleEvent'
import type { StandingsRow, TableKind } from './standingsRecord'

type Id = number | string

/** The live standings of a league, or of the best 100 teams. */
export interface LiveStandings {
  /** The period of the table. */
  week: number
  /** The tournaments that are being played or have just ended. Empty on days without play. */
  event: ScheduleEvent[]
  /** Missing while no tournament is played. */
  standings?: LiveTable
  /** The member's buddies. The server sends them only with the best 100 teams. */
  buddies: LiveRow[]
  /** The row of the selected team. The server sends it only with the best 100 teams. */
  own?: LiveRow
  /** When the server's reply arrived, in ms on the device's clock. */
  arrived: number
  /** True if the server can't be reached, so that this is an older, cached copy. */
  isOld: boolean
}

interface LiveTable {
  /** Id of the playoff league, if the table is about one. */
  id?: Id
  /** The server changes this value whenever a row changes. */
  updated?: string
  teams: LiveRow[]
}

/** The fields of a team's row that change during play. They have the same names as in `StandingsRow`. */
export interface LiveRow extends Partial<Pick<StandingsRow, Figure | 'leagueid'>> {
  id: Id
  name: string
}

type Figure = 'week' | 'total' | 'rank' | 'divrank' | 'overall' | 'wins' | 'losses' | 'ties'

type Fields = Record<string, unknown>

export function readLive(reply: Reply, asked: number, kind: TableKind): LiveStandings {
  const { standings, buddy, own } = reply
  const table = isRecord(standings) ? standings : {}
  const week = figure(table.week) || figure(reply.week) || asked
  const rows = (value: unknown) => records(value).flatMap((row) => readRow(row, week, kind))
  return {
    week,
    event: records(reply.event).map(readTournament),
    ...(table.teams !== undefined && {
      standings: { id: idOf(table.id), updated: table.updated as string, teams: rows(table.teams) },
    }),
    buddies: rows(isRecord(buddy) ? buddy.teams : undefined),
    own: rows(own)[0],
    arrived: Date.now(),
    isOld: false,
  }
}

/**
 * Reads a live row. The server's `rank` has two meanings: in a league it is the place there; among the best 100 it is
 * the place in the season, and `weekrank` is the place in the period.
 */
function readRow(data: Fields, week: number, kind: TableKind): LiveRow[] {
  const { teamid, name, total, weektotal, rank, weekrank, divrank, wins, losses, ties, leagueid } = data
  if (!teamid) return []
  const figures = {
    // In the first week, a team's points of the season are also its points of the week.
    week: weektotal ?? (week === 1 ? total : undefined),
    total,
    ...(kind === 'standings' ? { rank, divrank } : { rank: weekrank, overall: rank }),
    wins,
    losses,
    ties,
  }
  const reported = Object.entries(figures).flatMap(([field, value]) => {
    const number = figure(value)
    return number === undefined ? [] : [[field, number]]
  })
  return [
    {
      id: teamid as Id,
      name: name as string,
      ...(leagueid !== undefined && { leagueid: idOf(leagueid) }),
      ...Object.fromEntries(reported),
    },
  ]
}
