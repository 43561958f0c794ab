import { expect, it } from 'vitest'
import { beforeEnd, liveWait, type Moment } from './liveWait'

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE

const quiet = { isPlayed: false, isChanged: false, looks: 5, isSettled: true }
const night = { ...quiet, tee: 9 * HOUR }
const today = { ...quiet, tee: 3 * HOUR, isToday: true }

it.each<[string, Omit<Moment, 'batteryFactor'>, normal: number, lowBattery: number]>([
  ['a tournament is on', { ...today, isPlayed: true }, 30 * SECOND, 60 * SECOND],
  ['points have changed', { ...night, isChanged: true, looks: 0 }, 2 * MINUTE, 4 * MINUTE],
  ['a little while ago', { ...night, looks: 4 }, 2 * MINUTE, 4 * MINUTE],
  ['nothing happens since', night, HOUR, 2 * HOUR],
  ['the first look finds nothing', { ...night, looks: 1, isSettled: false }, HOUR, 2 * HOUR],
  ['no tournament is to come', quiet, HOUR, 2 * HOUR],
  ['play begins later today', today, 3 * HOUR, 3 * HOUR],
  ['play begins soon after midnight', { ...quiet, tee: 20 * MINUTE }, 20 * MINUTE, 20 * MINUTE],
  ['play should have begun', { ...today, tee: -MINUTE }, MINUTE, 2 * MINUTE],
  ['the schedule is not known', { ...quiet, tee: 'unknown' }, 5 * MINUTE, 10 * MINUTE],
  ['new reports come first', { ...today, reports: 40 * MINUTE }, 40 * MINUTE, 40 * MINUTE],
])('looks again when there may be something to see: %s', (_, moment, normal, lowBattery) => {
  expect(liveWait({ ...moment, batteryFactor: 1 })).toBe(normal)
  expect(liveWait({ ...moment, batteryFactor: 2 })).toBe(lowBattery)
})

it.each([
  ['far away', HOUR, 3 * HOUR, HOUR],
  ['within the wait', HOUR, 10 * MINUTE, 9 * MINUTE],
  ['very near', HOUR, 80 * SECOND, 30 * SECOND],
  ['just after the wait', 30 * SECOND, 80 * SECOND, 30 * SECOND],
  ['over', HOUR, -MINUTE, HOUR],
])('looks a last time before the scoring ends: the end is %s', (_, wait, end, expected) => {
  expect(beforeEnd(wait, end)).toBe(expected)
})
