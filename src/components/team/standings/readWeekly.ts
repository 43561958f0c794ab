import { sameId } from '@/app/readers'
import { shortBowl, type PlayoffLeague } from './leagueTable'
import type { StandingsReport, TableRow } from './standingsRecord'
import { weeklyOrder } from './weeklyOrder'

/** The best 100 teams of a period, and the member's buddies. */
export interface WeeklyTable {
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  /** The playoff league of the teams; undefined if they are the best of all leagues. */
  league?: PlayoffLeague
  teams: WeeklyRow[]
  buddies: WeeklyRow[]
  /** Name of the buddy league. */
  buddyLeague?: string
  /** The selected team, also if it isn't in the list. */
  own?: WeeklyRow
  /** `updated` of the last live table that was written into this one. */
  updated?: string
}

export interface WeeklyRow extends TableRow {
  /** The team entered the table during play. Its owner and league come with the next report. */
  isNew?: boolean
}

type Told = Pick<WeeklyTable, 'league' | 'teams' | 'buddies' | 'buddyLeague' | 'own'>

/** Makes the records for a screen. A team has the same record in all lists. */
export function readWeekly({ standings, buddies, individual }: StandingsReport, playoffs: number): Told {
  const { id, name } = standings ?? {}
  const known: WeeklyRow[] = []
  const record = (row: WeeklyRow): WeeklyRow => {
    const held = known.find(({ id }) => sameId(id, row.id))
    if (!held) known.push({ ...row })
    return held ?? known.at(-1)!
  }
  return {
    league: playoffs > 0 && id ? { id, name: shortBowl(name || 'Playoff') } : undefined,
    teams: (standings?.teams ?? []).map(record),
    buddies: (buddies?.teams ?? []).map(record).sort(weeklyOrder(playoffs)),
    buddyLeague: buddies?.name,
    own: individual && record(individual),
  }
}
