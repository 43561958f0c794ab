import { isRecord, list } from '@/app/readers'
import { readTournament, type ScheduleEvent } from './scheduleEvent'

/** What a golfer did in one scoring period. */
export interface PeriodStats {
  /** Number of the period. */
  id: number | string
  /** Points; "" or "-" without play. */
  total?: number | string
  /** Playoff round; 0 in the regular season. */
  playoffs?: number | string
  /** "T2: Running, -9 thru 12" */
  headline?: string
  /** His tournaments; one with the status "bye" says that he has none. */
  event?: ScheduleEvent[]
  /** Where the points come from. */
  details?: StatLine[]
  /** Set by a screen that follows the period live. */
  isLive?: boolean
  changed?: boolean
  [field: string]: unknown
}

export interface StatLine {
  name?: string
  abbr?: string
  /** "" or "-" means none. */
  value?: number | string
  /** "Y" while the value still changes. */
  live?: string
  /** Present when the points are covered by Benchsafe: then they don't count. */
  protected?: unknown
  [field: string]: unknown
}

export function readPeriodStats(data: object): PeriodStats {
  const { event, details, ...period } = data as PeriodStats
  return {
    ...period,
    ...(event && { event: list(event).filter(isRecord).map(readTournament) }),
    ...(details && { details: list(details) }),
  }
}
