import { HOUR, MINUTE } from '@/app/clock/calendar'

/** What a screen with live scores knows when it decides when to look again. */
export interface Moment {
  /** A tournament is being played, or was a few minutes ago. */
  isPlayed: boolean
  /** The last look found other points. */
  isChanged: boolean
  /** Looks at the scores since they changed last. */
  looks: number
  /** It has looked and waited before. */
  isSettled: boolean
  /** ms to the next tee time, negative once it has passed; "unknown" when the schedule can't be had. */
  tee?: number | 'unknown'
  /** The tee time is today's. */
  isToday?: boolean
  /** ms until the server makes its reports anew. */
  reports?: number
  /** 2 on a low battery, else 1. */
  batteryFactor: number
}

/** In what the screens differ. */
export interface Pace {
  /** The wait while a tournament is played. */
  played?: number
}

/** Milliseconds to the next look: soon while there is something to see, else by the calendar. */
export function liveWait(
  { isPlayed, isChanged, looks, isSettled, batteryFactor, ...calendar }: Moment,
  { played = MINUTE / 2 }: Pace = {},
): number {
  if (isPlayed) return played * batteryFactor
  if (isChanged || (isSettled && looks < 5)) return 2 * MINUTE * batteryFactor
  const { tee, isToday, reports = Infinity } = calendar
  if (tee === 'unknown') return 5 * MINUTE * batteryFactor
  return Math.min(untilTee(tee, isToday, batteryFactor), reports > 0 ? reports : Infinity)
}

function untilTee(tee: number | undefined, isToday = false, batteryFactor: number): number {
  if (tee === undefined) return HOUR * batteryFactor
  if (tee <= 0) return MINUTE * batteryFactor
  return isToday ? tee : Math.min(tee, HOUR * batteryFactor)
}

/** Milliseconds to the next try after requests that have failed in a row; nothing when that helps no more. */
export const afterFailures = (failures: number, batteryFactor: number): number | undefined =>
  failures > 5 ? undefined : 2 ** (failures - 1) * MINUTE * batteryFactor

/** A wait that would pass the end of the scoring, so many ms away, ends a minute before it. */
export const beforeEnd = (wait: number, end: number): number =>
  end > 0 && end < wait ? Math.max(end - MINUTE, MINUTE / 2) : wait
