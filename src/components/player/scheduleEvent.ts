import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import type { Marked } from '@/app/markChanged'
import { records, sameId } from '@/app/readers'

/** Live scores may be cached for this many ms. */
export const LIVE_MAX_AGE = 15_000

/** A golf tournament. */
export interface ScheduleEvent extends Marked {
  id?: number | string
  /** When it starts, on the server's clock. */
  start?: string
  /** The tournament's name. */
  location?: string
  /**
   * "Not Started", a round such as "Round 2" or "End of Round 2", or a result such as "Finished". "bye" means that
   * the golfer has no tournament.
   */
  status?: string
  type?: string
  field?: string
  /** The weather forecast for each day. */
  weather?: Forecast[]
  /** The scoring period. Only set if a list has tournaments of several periods. */
  period?: number | string
  /** True while the tournament is played. Screens set this from the live feed. */
  isLive?: boolean
  [field: string]: unknown
}

export interface Forecast {
  /** For example "Thu". */
  day?: string
  /** The weather, for example "Partly Cloudy". */
  type?: string
  temp?: number
  /** For example "8 mph". */
  wind?: string
  /** Where the wind comes from, for example "Northeast". */
  direction?: string
  [field: string]: unknown
}

/** Server fields that have a different name in the app. */
const renamed: Record<string, string> = { EVENT_ID: 'id', EVENT_TYPE: 'type', PLAYOFF_ROUND: 'round' }

/** Turns a server field such as "START_DATE" into `start`. */
const plainName = (name: string) => renamed[name.toUpperCase()] ?? name.toLowerCase().replace(/_.*$/s, '')

/**
 * Reads a tournament from a server reply. It also understands live feeds, which have other names for the same fields.
 */
export function readTournament(data: object): ScheduleEvent {
  const fields = Object.entries(data).map(([name, value]) => [plainName(name), value])
  const event: ScheduleEvent = Object.fromEntries(fields)
  if (event.weather) event.weather = records(event.weather).flatMap(readForecast)
  return event
}

/** Returns an empty list if the server has no forecast for this day. */
function readForecast(data: object): Forecast[] {
  const fields = Object.entries(data).flatMap(([name, value]): [string, unknown][] => {
    const key = plainName(name)
    if (value === null || value === undefined) return []
    if (key === 'temperature') return [['temp', value]]
    if (key !== 'start' || String(value).length < 10) return [[key, value]]
    return [['day', useDateService().format(String(value).slice(0, 10), 'day')]]
  })
  return fields.length ? [Object.fromEntries(fields)] : []
}

/** Compares two tournaments by id. If one has no id, compares names and start times. */
export function isSameTournament(a: ScheduleEvent, b: ScheduleEvent): boolean {
  if (a.id && b.id) return sameId(a.id, b.id)
  return !!a.start && !!a.location && a.start === b.start && a.location === b.location
}

export const hasBegun = (status?: string): boolean => !!status && status !== 'Not Started'

/** The states of a tournament that is over. "Suspended" isn't one of them, because play may continue. */
const outcomes = ['Finished', 'Forfeit', 'Cancelled', 'Postponed']

export const isOutcome = (status?: string): boolean => outcomes.includes(status ?? '')

/** True if the tournament is over or was canceled. A status with up to four letters is a result, such as "Win". */
export const hasEnded = (status?: string): boolean => !!status && (status.length <= 4 || isOutcome(status))

/** True if nobody is playing now, because the tournament is over or interrupted. */
export const isAtRest = (status?: string): boolean => hasEnded(status) || status === 'Suspended'

/** ms until the next tournament starts, according to the schedule. At most one hour. */
export function untilPlay(events: ScheduleEvent[]): number {
  const starts = events.flatMap(({ start, status }) => (start && !hasEnded(status) ? [start] : []))
  // A tournament that is late may start at any moment, so check again soon.
  const waits = starts.map((start) => Math.max(useDateService().diff(start), 0) || LIVE_MAX_AGE)
  return Math.min(...waits, HOUR)
}
