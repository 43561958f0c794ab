import { HOUR, MINUTE } from '@/app/clock/calendar'

/** The facts that decide when a screen checks the live feed again. */
export interface LiveSituation {
  /** A tournament is being played, or was a few minutes ago. */
  isPlayed: boolean
  /** The last check found new points. */
  isChanged: boolean
  /** Number of checks since the points last changed. */
  quietChecks: number
  /** The last check was the first one. */
  isFirst: boolean
  /** ms until the next tee time, negative when it has passed; "unknown" when the schedule couldn't be loaded. */
  untilTee?: number | 'unknown'
  /** The next tee time is today. */
  isToday?: boolean
  /** ms until the server builds new reports. */
  untilReports?: number
  /** Waits are multiplied by this: 2 on a low battery, else 1. */
  batteryFactor: number
}

/**
 * Milliseconds until the next check of the live feed: short while points may change, else by the schedule.
 * `waitInPlay` is the wait while a tournament is played.
 */
export function liveWait(situation: LiveSituation, waitInPlay = MINUTE / 2): number {
  const { isPlayed, isChanged, quietChecks, isFirst, batteryFactor } = situation
  if (isPlayed) return waitInPlay * batteryFactor
  if (isChanged || (!isFirst && quietChecks < 5)) return 2 * MINUTE * batteryFactor
  const { untilTee, isToday, untilReports = Infinity } = situation
  if (untilTee === 'unknown') return 5 * MINUTE * batteryFactor
  return Math.min(waitForTee(untilTee, isToday, batteryFactor), untilReports > 0 ? untilReports : Infinity)
}

function waitForTee(untilTee: number | undefined, isToday = false, batteryFactor: number): number {
  if (untilTee === undefined) return HOUR * batteryFactor
  if (untilTee <= 0) return MINUTE * batteryFactor
  return isToday ? untilTee : Math.min(untilTee, HOUR * batteryFactor)
}

/** Milliseconds until the next try after this many failures in a row: 1, 2, 4, 8, 16 minutes, then undefined. */
export const afterFailures = (failures: number, batteryFactor: number): number | undefined =>
  failures > 5 ? undefined : 2 ** (failures - 1) * MINUTE * batteryFactor

/** Shortens a wait that would pass the end of scoring (`untilEnd` ms away): the last check comes a minute before it. */
export const beforeEnd = (wait: number, untilEnd: number): number =>
  untilEnd > 0 && untilEnd < wait ? Math.max(untilEnd - MINUTE, MINUTE / 2) : wait
