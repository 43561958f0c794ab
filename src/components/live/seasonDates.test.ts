/*
 * Checks the day names and delays that are derived from the game's calendar. The clock is fixed
 * and the dates are written into the details object of the game service, which the tested
 * functions read.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { useGameService, type GameRecord } from '@/components/game/GameService'
import { endOfDay, endOfScoring, startSeason } from './seasonDates'

const window = (START_DATE: string, END_DATE: string, PERIOD = 1) => ({ START_DATE, END_DATE, PERIOD })

// A Wednesday
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-04-01T12:00:00') })
  // Vitest runs the returned function after each test, which brings the real clock back.
  return () => vi.useRealTimers()
})

// A Saturday end of trading goes back to Thursday the 9th. Without dates, steps of 364 days from
// 2023-04-06 keep the weekday and reach 2026-04-02.
it.each<[string, Partial<GameRecord>, string]>([
  [
    'the first scoring',
    { upcoming: window('2026-04-09 05:00:00', '2026-04-12 23:59:59') },
    'Thursday, Apr. 9th',
  ],
  [
    'trading until a Saturday',
    { trading: window('2026-03-30 12:00:00', '2026-04-11 05:00:00') },
    'Thursday, Apr. 9th',
  ],
  [
    'trading until tomorrow',
    { trading: window('2026-03-30 12:00:00', '2026-04-02 05:00:00') },
    'Thursday, Apr. 2nd',
  ],
  ['no dates at all', {}, 'Thursday, Apr. 2nd'],
])('finds the start of the season from %s', (_, calendar, expected) => {
  Object.assign(useGameService().getDetails(), calendar)
  expect(startSeason()).toBe(expected)
})

// Half an hour is added to an end today: 13:30 becomes 14:00, 2 hours from noon. An end already
// past counts from now instead.
it.each([
  ['2026-04-05 23:59:59', 'Sunday'],
  ['2026-04-01 13:30:00', 'in 2 hours'],
  ['2026-04-01 11:00:00', 'in 30 minutes'],
  [undefined, 'Monday'],
])('says when everybody may see the scores of a period that ends at %s', (END_DATE, expected) => {
  const scoring = END_DATE ? window('2026-03-26 05:00:00', END_DATE) : undefined
  Object.assign(useGameService().getDetails(), { scoring })
  expect(endOfScoring()).toBe(expected)
})

// From 5 o'clock on, the report is placed 20 hours ahead: 09:00 leads to Thursday 05:00, while
// 00:30 stays on Wednesday.
it.each([
  ['in the morning', '09:00', '2026-04-05 23:59:59', 'Thursday'],
  ['soon after midnight', '00:30', '2026-04-05 23:59:59', 'Wednesday'],
  ['on the last day of scoring', '12:00', '2026-04-01 23:59:59', 'Wednesday'],
  ['after scoring', '12:00', '2026-04-01 11:00:00', 'Thursday'],
])('says when the next report comes: %s', (_, time, END_DATE, expected) => {
  vi.setSystemTime(new Date(`2026-04-01T${time}`))
  Object.assign(useGameService().getDetails(), { scoring: window('2026-03-26 05:00:00', END_DATE) })
  expect(endOfDay()).toBe(expected)
})
