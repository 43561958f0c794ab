/*
 * Checks the two steps that set the time of the next check: `liveWait` picks a wait from the
 * situation, and `beforeEnd` shortens it when scoring ends sooner.
 */
import { expect, it } from 'vitest'
import { beforeEnd, liveWait, type LiveSituation } from './liveWait'

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE

/**
 * Five quiet checks are the fewest that end the 2-minute rhythm; 4 still keep it.
 */
const quiet = { isPlayed: false, isChanged: false, quietChecks: 5, isFirst: false }
const night = { ...quiet, untilTee: 9 * HOUR }
const today = { ...quiet, untilTee: 3 * HOUR, isToday: true }

// The battery factor stretches the polling waits but not the time to a known event, so 3 hours to
// a tee time today stay 3 hours. `night` is 9 hours away and not today, hence the cap of one hour,
// or two on a low battery.
it.each<[string, Omit<LiveSituation, 'batteryFactor'>, normal: number, lowBattery: number]>([
  ['a tournament is on', { ...today, isPlayed: true }, 30 * SECOND, 60 * SECOND],
  ['points have changed', { ...night, isChanged: true, quietChecks: 0 }, 2 * MINUTE, 4 * MINUTE],
  ['points changed a little while ago', { ...night, quietChecks: 4 }, 2 * MINUTE, 4 * MINUTE],
  ['points changed long ago', night, HOUR, 2 * HOUR],
  ['the first check finds no play', { ...night, quietChecks: 1, isFirst: true }, HOUR, 2 * HOUR],
  ['no tournament is to come', quiet, HOUR, 2 * HOUR],
  ['play begins later today', today, 3 * HOUR, 3 * HOUR],
  ['play begins soon after midnight', { ...quiet, untilTee: 20 * MINUTE }, 20 * MINUTE, 20 * MINUTE],
  ['play should have begun', { ...today, untilTee: -MINUTE }, MINUTE, 2 * MINUTE],
  ['the schedule is not known', { ...quiet, untilTee: 'unknown' }, 5 * MINUTE, 10 * MINUTE],
  ['new reports come first', { ...today, untilReports: 40 * MINUTE }, 40 * MINUTE, 40 * MINUTE],
])('waits for the next check while %s', (_, situation, normal, lowBattery) => {
  expect(liveWait({ ...situation, batteryFactor: 1 })).toBe(normal)
  expect(liveWait({ ...situation, batteryFactor: 2 })).toBe(lowBattery)
})

// An end in 10 minutes gives 10 - 1 = 9. With 80 seconds left, 20 would remain, so the minimum of
// 30 applies.
it.each([
  ['far away', HOUR, 3 * HOUR, HOUR],
  ['within the wait', HOUR, 10 * MINUTE, 9 * MINUTE],
  ['very near', HOUR, 80 * SECOND, 30 * SECOND],
  ['just after the wait', 30 * SECOND, 80 * SECOND, 30 * SECOND],
  ['over', HOUR, -MINUTE, HOUR],
])('checks a last time before scoring ends: the end is %s', (_, wait, untilEnd, expected) => {
  expect(beforeEnd(wait, untilEnd)).toBe(expected)
})
