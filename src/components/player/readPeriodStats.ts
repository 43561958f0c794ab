import type { Marked } from '@/app/markChanged'
import { isRecord, list } from '@/app/readers'
import { readTournament, type ScheduleEvent } from './scheduleEvent'

/** A golfer's results in one scoring period. */
export interface PeriodStats extends Marked {
  /** Number of the period. */
  id: number | string
  /** Points; "" or "-" if the golfer didn't play. */
  total?: number | string
  /** Playoff round; 0 in the regular season. */
  playoffs?: number | string
  /** "T2: Running, -9 thru 12" */
  headline?: string
  /** The golfer's tournaments. The status "bye" means that there is none. */
  event?: ScheduleEvent[]
  /** How the points add up. */
  details?: StatLine[]
  /** Set by screens that follow the period live. */
  isLive?: boolean
  [field: string]: unknown
}

export interface StatLine {
  name?: string
  abbr?: string
  /** "" and "-" mean none. */
  value?: number | string
  /** "Y" while the value can still change. */
  live?: string
  /** Present when Benchsafe covers the golfer. These points then don't count. */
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
