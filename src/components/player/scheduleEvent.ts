import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { isRecord, list, sameId } from '@/app/readers'

/** For how many ms live points stay right. */
export const LIVE = 15_000

/** A professional tournament. */
export interface ScheduleEvent {
  id?: number | string
  /** Server date. */
  start?: string
  /** The tournament's name. */
  location?: string
  /** "Not Started", the round in play ("Round 2", "End of Round 2"), an outcome, or "bye" for none. */
  status?: string
  type?: string
  field?: string
  /** One forecast for each day. */
  weather?: Forecast[]
  /** The scoring period, where tournaments of several stand side by side. */
  period?: number | string
  /** Set by a screen that follows it live. */
  isLive?: boolean
  changed?: boolean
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

/** Fields whose name doesn't begin with what they are. */
const renamed: Record<string, string> = { EVENT_ID: 'id', EVENT_TYPE: 'type', PLAYOFF_ROUND: 'round' }

/** "START_DATE" is `start`. */
const plainName = (name: string) => renamed[name.toUpperCase()] ?? name.toLowerCase().replace(/_.*$/s, '')

/** A tournament of any reply: the live feeds have names of their own for the same fields. */
export function readTournament(data: object): ScheduleEvent {
  const fields = Object.entries(data).map(([name, value]) => [plainName(name), value])
  const event: ScheduleEvent = Object.fromEntries(fields)
  if (event.weather) event.weather = list<unknown>(event.weather).filter(isRecord).flatMap(readForecast)
  return event
}

/** Nothing for an entry that tells nothing. */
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

/** Where one has no id, name and start tell. */
export function isSameTournament(a: ScheduleEvent, b: ScheduleEvent): boolean {
  if (a.id && b.id) return sameId(a.id, b.id)
  return !!a.start && !!a.location && a.start === b.start && a.location === b.location
}

/** Outcomes after which nobody plays on. "Suspended" is none: play may go on. */
const outcomes = ['Finished', 'Forfeit', 'Cancelled', 'Postponed']

export const isOutcome = (status?: string): boolean => outcomes.includes(status ?? '')

/** Over, or not to be played at all. Up to four letters are a result, such as "Win". */
export const hasEnded = (status?: string): boolean => !!status && (status.length <= 4 || isOutcome(status))

/** Nobody plays now: it is over, or interrupted. */
export const isAtRest = (status?: string): boolean => hasEnded(status) || status === 'Suspended'

/** For how many ms nobody plays, as far as the schedule tells: an hour at most. */
export function untilPlay(events: ScheduleEvent[]): number {
  const starts = events.flatMap(({ start, status }) => (start && !hasEnded(status) ? [start] : []))
  // A tournament that should be under way may show up at any moment.
  const waits = starts.map((start) => Math.max(useDateService().diff(start), 0) || LIVE)
  return Math.min(...waits, HOUR)
}
