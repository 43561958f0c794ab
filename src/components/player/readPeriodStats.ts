import type { Marked } from '@/app/markChanged'
import { list, records } from '@/app/readers'
import { readTournament, type ScheduleEvent } from './scheduleEvent'

/** A golfer's results in one week or playoff round. */
export interface PeriodStats extends Marked {
  /** The number of the period, from 1 to 21. */
  id: number | string
  /** Points; "" or "-" if the golfer didn't play. */
  total?: number | string
  /** Number of the playoff round; 0 in the regular season. */
  playoffs?: number | string
  /** The golfer's state in the tournament, such as "T2: Running, -9 thru 12". */
  headline?: string
  /** The golfer's tournaments in this period. The status "bye" means that they don't play. */
  event?: ScheduleEvent[]
  /** The statistics that add up to the points. */
  details?: StatLine[]
  /** True while the golfer plays. Screens set this from the live feed. */
  isLive?: boolean
  [field: string]: unknown
}

export interface StatLine {
  name?: string
  abbr?: string
  /** Points of this line; "" and "-" mean that there are none. */
  value?: number | string
  /** "Y" if the value can still change. */
  live?: string
  /** Set if these points don't count, because Benchsafe covers the golfer. */
  protected?: unknown
  [field: string]: unknown
}

export function readPeriodStats(data: object): PeriodStats {
  const { event, details, ...period } = data as PeriodStats
  return {
    ...period,
    ...(event && { event: records(event).map(readTournament) }),
    ...(details && { details: list(details) }),
  }
}
