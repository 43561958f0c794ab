import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import type { Marked } from '@/app/markChanged'
import { isRecord, list, sameId } from '@/app/readers'

/** How many ms live scores stay correct. */
export const LIVE = 15_000

/** A golf tournament. */
export interface ScheduleEvent extends Marked {
  id?: number | string
  /** Server date. */
  start?: string
  /** The tournament's name. */
  location?: string
  /**
   * "Not Started", a round ("Round 2", "End of Round 2"), a result such as "Finished", or "bye" if there is no
   * tournament.
   */
  status?: string
  type?: string
  field?: string
  /** The forecast for each day. */
  weather?: Forecast[]
  /** The scoring period, in lists with tournaments of several periods. */
  period?: number | string
  /** Set by a screen that follows the tournament live. */
  isLive?: boolean
  [field: string]: unknown
}

export interface Forecast {
  /** "Thu" */
  day?: string
  /** "Partly Cloudy" */
  type?: string
  temp?: number
  /** "8 mph" */
  wind?: string
  /** "Northeast" */
  direction?: string
  [field: string]: unknown
}

/** Fields that get a different name in the app. */
const renamed: Record<string, string> = { EVENT_ID: 'id', EVENT_TYPE: 'type', PLAYOFF_ROUND: 'round' }

/** Turns "START_DATE" into `start`. */
const plainName = (name: string) => renamed[name.toUpperCase()] ?? name.toLowerCase().replace(/_.*$/s, '')

/** Reads a tournament from any reply. Live feeds use other names for the same fields. */
export function readTournament(data: object): ScheduleEvent {
  const fields = Object.entries(data).map(([name, value]) => [plainName(name), value])
  const event: ScheduleEvent = Object.fromEntries(fields)
  if (event.weather) event.weather = list<unknown>(event.weather).filter(isRecord).flatMap(readForecast)
  return event
}

/** Returns an empty list for an entry without data. */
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

/** Compares ids, or name and start when one has no id. */
export function isSameTournament(a: ScheduleEvent, b: ScheduleEvent): boolean {
  if (a.id && b.id) return sameId(a.id, b.id)
  return !!a.start && !!a.location && a.start === b.start && a.location === b.location
}

/** Final states of a tournament. "Suspended" isn't one: play may continue. */
const outcomes = ['Finished', 'Forfeit', 'Cancelled', 'Postponed']

export const isOutcome = (status?: string): boolean => outcomes.includes(status ?? '')

/** The tournament is over or was canceled. A status of up to four letters is a result, such as "Win". */
export const hasEnded = (status?: string): boolean => !!status && (status.length <= 4 || isOutcome(status))

/** Nobody is playing now: the tournament is over or interrupted. */
export const isAtRest = (status?: string): boolean => hasEnded(status) || status === 'Suspended'

/** How many ms until somebody plays, according to the schedule. An hour at most. */
export function untilPlay(events: ScheduleEvent[]): number {
  const starts = events.flatMap(({ start, status }) => (start && !hasEnded(status) ? [start] : []))
  // A tournament that should have begun may do so at any moment.
  const waits = starts.map((start) => Math.max(useDateService().diff(start), 0) || LIVE)
  return Math.min(...waits, HOUR)
}
