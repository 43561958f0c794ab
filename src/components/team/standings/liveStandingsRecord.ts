import { figure, idOf, isRecord, list } from '@/app/readers'
import type { Reply } from '@/app/request'
import { readTournament, type ScheduleEvent } from '@/components/player/scheduleEvent'
import type { StandingsRow, TableKind } from './standingsRecord'

type Id = number | string

/** A league's table, or the best teams of a period, while the period is played. */
export interface LiveStandings {
  /** The period that the table tells of. */
  week: number
  /** Tournaments that are played now, or were until a moment ago; none between the days. */
  event: ScheduleEvent[]
  /** Absent while there is nothing live to tell. */
  standings?: LiveTable
  /** The member's buddy league, told with the best teams. */
  buddies: LiveRow[]
  /** The selected team's row, told with the best teams. */
  own?: LiveRow
  /** When the server told it, in ms on the device's clock. */
  arrived: number
  /** The server can't be reached: this is how things stood at `arrived`. Show nothing of it as live. */
  isOld: boolean
}

interface LiveTable {
  /** The playoff league to which the teams belong. */
  id?: Id
  /** Another one with every change of a row, and only then. */
  updated?: string
  teams: LiveRow[]
}

/** What changes in a team's row, under the names that the reports have for it. */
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

/** In a league `rank` is the place in it; among all teams it is that of the season, and `weekrank` the period's. */
function readRow(data: Fields, week: number, kind: TableKind): LiveRow[] {
  const { teamid, name, total, weektotal, rank, weekrank, divrank, wins, losses, ties, leagueid } = data
  if (!teamid) return []
  const figures = {
    // In the first period the season's points are the period's.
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
