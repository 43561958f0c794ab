import { figure, idOf, isRecord, list } from '@/app/readers'
import type { Reply } from '@/app/request'
import { readTournament, type ScheduleEvent } from '@/components/player/scheduleEvent'
import type { StandingsRow, TableKind } from './standingsRecord'

type Id = number | string

/** The live table of a league, or of the best 100 teams. */
export interface LiveStandings {
  /** The period of the table. */
  week: number
  /** Tournaments in play, or just over; empty between the days of play. */
  event: ScheduleEvent[]
  /** Absent while there is no play. */
  standings?: LiveTable
  /** The member's buddy league. Comes with the best 100 teams only. */
  buddies: LiveRow[]
  /** The selected team's row. Comes with the best 100 teams only. */
  own?: LiveRow
  /** When the reply came from the server, in ms on the device's clock. */
  arrived: number
  /** A stored copy, since the server can't be reached: show none of it as live. */
  isOld: boolean
}

interface LiveTable {
  /** The playoff league of the teams. */
  id?: Id
  /** Changes whenever a row changes, and only then. */
  updated?: string
  teams: LiveRow[]
}

/** The changing fields of a team's row, named as in the reports. */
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

const records = (value: unknown): Fields[] => list<unknown>(value).filter(isRecord)

/** `rank` is the place in the league. Among the best 100 it is the season's place, and `weekrank` the period's. */
function readRow(data: Fields, week: number, kind: TableKind): LiveRow[] {
  const { teamid, name, total, weektotal, rank, weekrank, divrank, wins, losses, ties, leagueid } = data
  if (!teamid) return []
  const figures = {
    // In the first period, the season's points are the period's.
    week: weektotal ?? (week === 1 ? total : undefined),
    total,
    ...(kind === 'standings' ? { rank, divrank } : { rank: weekrank, overall: rank }),
    wins,
    losses,
    ties,
  }
  const told = Object.entries(figures).flatMap(([field, value]) => {
    const number = figure(value)
    return number === undefined ? [] : [[field, number]]
  })
  return [
    {
      id: teamid as Id,
      name: name as string,
      ...(leagueid !== undefined && { leagueid: idOf(leagueid) }),
      ...Object.fromEntries(told),
    },
  ]
}
