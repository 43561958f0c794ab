/*
 * Checks how long a report may be kept, with the clock held on 12 June 2026. A row's calendar is
 * merged straight into the record that `getDetails` returns, so nothing is loaded. The clock has
 * to be set before the service is asked, because the waits are measured from now.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { useGameService, type GameRecord } from './GameService'
import { useReportService } from './ReportService'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  // Vitest runs a function returned from `beforeEach` after the test, so the real clock comes
  // back.
  return () => vi.useRealTimers()
})

const scored = (END_DATE: string) => ({
  scoring: { PERIOD: '5', START_DATE: '2026-06-11 05:00:00', END_DATE },
})
const traded = (PERIOD: number, END_DATE: string) => ({
  trading: { PERIOD, START_DATE: '2026-06-08 12:00:00', END_DATE },
})
const sunday = scored('2026-06-14 23:59:59')
/**
 * Week 5 has ended but is still the current one, as no later window has opened.
 */
const over = scored('2026-06-11 12:00:00')

// The nearest change wins. At 22:00 the nightly rebuild is 6 hours away, but scoring that ended 10
// s ago has final results after its one-minute margin, in 50 s.
it.each<[string, string, Partial<GameRecord>, number | undefined, number | undefined]>([
  ['no period yet', '22:00', {}, undefined, undefined],
  ['an earlier one is final', '22:00', sunday, 4, undefined],
  ['one to come waits for the night', '22:00', sunday, 6, 6 * HOUR],
  ['scored until 01:00', '22:00', scored('2026-06-13 01:00:00'), undefined, 3 * HOUR],
  ['scored beyond the night', '22:00', scored('2026-06-13 10:00:00'), 5, 6 * HOUR],
  ['trading closes first', '22:00', { ...sunday, ...traded(5, '2026-06-12 22:30:00') }, 5, 30 * MINUTE],
  ['trading for another week', '22:00', { ...sunday, ...traded(6, '2026-06-12 22:30:00') }, 5, 6 * HOUR],
  ['scored to its end', '22:00', over, 5, undefined],
  ['current reports, nothing scored', '22:00', over, undefined, 6 * HOUR],
  ['scoring ended 10 s ago', '22:00', scored('2026-06-12 21:59:50'), undefined, 50_000],
  ['just before the nightly reports', '03:59', sunday, undefined, MINUTE],
  ['with the nightly reports', '04:00', sunday, undefined, 24 * HOUR],
])('reports stay right until the next change: %s', (_, time, calendar, week, expected) => {
  vi.setSystemTime(new Date(`2026-06-12T${time}:00`))
  Object.assign(useGameService().getDetails(), calendar)
  expect(useReportService().getExpiration(week)).toBe(expected)
})

// At noon the rebuild is 16 hours off, so the 4-hour cap decides for a matching reply.
it.each([
  ['an earlier week', 4, sunday, 30 * MINUTE],
  ['no week', undefined, sunday, 3 * MINUTE],
  ['the week', 5, sunday, 4 * HOUR],
  ['the week before its results are in', 5, scored('2026-06-12 11:59:50'), 50_000],
])('keeps the answer for the current week as long as it stays right: %s', (_, told, calendar, expected) => {
  vi.setSystemTime(new Date('2026-06-12T12:00:00'))
  Object.assign(useGameService().getDetails(), calendar)
  expect(useReportService().lifetime(5, told)).toBe(expected)
})
