import { afterEach, expect, test, vi } from 'vitest'
import { useGameService } from '@/components/game/GameService'
import { lastSeason, nextSeason, thisSeason } from './seasons'

afterEach(() => vi.useRealTimers())

const none = undefined
const spring = ['2026-02-25 12:00:00', '2026-04-05 12:00:00']
const late = ['2026-01-30 12:00:00', '2026-04-05 12:00:00']
const winter = ['2025-12-22 12:00:00', '2026-01-05 12:00:00']
const autumn = ['2026-10-12 12:00:00', '2027-01-17 12:00:00']

test.each([
  // Columns: today, dates of sign-ups, current season, last season, month in which sign-ups open again.
  ['2026-02-10', none, 2025, 2025, 'March 2026'],
  ['2026-03-10', none, 2025, 2025, 'March 2026'],
  ['2026-06-10', none, 2026, 2026, 'March 2027'],
  ['2026-02-10', spring, 2025, 2025, 'February 2026'],
  ['2026-03-10', spring, 2026, 2026, 'March 2027'],
  ['2026-06-10', spring, 2026, 2026, 'March 2027'],
  ['2026-06-10', late, 2026, 2026, 'February 2027'],
  ['2026-02-10', winter, 2026, 2026, 'January 2027'],
  ['2026-09-10', autumn, 2026, 2026, 'October 2026'],
  ['2027-02-10', autumn, 2027, 2027, 'October 2027'],
  ['2027-11-10', autumn, 2027, 2027, 'October 2028'],
])('on %s with sign-ups %j', (today, window, current, last, next) => {
  vi.useFakeTimers({ now: new Date(`${today}T12:00:00`) })
  if (window) useGameService().getDetails().registration = { START_DATE: window[0], END_DATE: window[1] }
  expect([thisSeason(), lastSeason(), nextSeason()]).toEqual([current, last, next])
})
