import { sameId } from '@/app/readers'
import { shortBowl, type PlayoffLeague } from './leagueTable'
import type { StandingsReport, TableRow } from './standingsRecord'
import { weeklyOrder } from './weeklyOrder'

/** The best 100 teams of a period, and the member's buddies, as the screen shows them. */
export interface WeeklyTable {
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  /** The playoff league of these teams; `undefined` if they are the best of all leagues. */
  league?: PlayoffLeague
  teams: WeeklyRow[]
  buddies: WeeklyRow[]
  buddyLeagueName?: string
  /** The row of the selected team, even if it isn't one of the best 100. */
  own?: WeeklyRow
  /** Tells which version of the live standings is on the screen. */
  updated?: string
}

export interface WeeklyRow extends TableRow {
  /**
   * True if the team has entered the best 100 since the last report. Only the next report tells its owner and league.
   */
  isNew?: boolean
}

type Tables = Pick<WeeklyTable, 'league' | 'teams' | 'buddies' | 'buddyLeagueName' | 'own'>

/**
 * Turns a report into the data of a screen. If a team is in several lists, they share one record, so that a change
 * shows in all.
 */
export function readWeekly({ standings, buddies, individual }: StandingsReport, playoffs: number): Tables {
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
    buddyLeagueName: buddies?.name,
    own: individual && record(individual),
  }
}
