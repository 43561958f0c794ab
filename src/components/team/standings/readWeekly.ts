import { sameId } from '@/app/readers'
import { shortBowl, type PlayoffLeague } from './leagueTable'
import type { StandingsReport, TableRow } from './standingsRecord'
import { weeklyOrder } from './weeklyOrder'

/** The best teams of a period. */
export interface WeeklyTable {
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  /** The playoff league whose teams these are; none while they are the best of all leagues. */
  league?: PlayoffLeague
  teams: WeeklyRow[]
  buddies: WeeklyRow[]
  /** Name of the buddy league. */
  buddyLeague?: string
  /** The selected team, listed or not. */
  own?: WeeklyRow
  /** The live table that was written into this one last. */
  updated?: string
}

export interface WeeklyRow extends TableRow {
  /** It came in while the period is played: its owner and league aren't known before the next report. */
  isNew?: boolean
}

type Told = Pick<WeeklyTable, 'league' | 'teams' | 'buddies' | 'buddyLeague' | 'own'>

/** The records of a screen. A team has one, in whatever list it stands. */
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
