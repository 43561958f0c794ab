/*
 * Checks when a report is loaded again and whether the server must be asked. The cases vary one
 * situation, `live`, in which no reload is due, so each row shows just the facts that change the
 * answer.
 */
import { expect, it } from 'vitest'
import { nextReload, type ReportSituation } from './nextReload'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

const live: ReportSituation = {
  week: 6,
  wantedWeek: 6,
  isFixed: false,
  isNewPeriod: false,
  isScored: true,
  seesLive: true,
  isMismatch: false,
  isExpired: false,
  isEmpty: false,
  sinceRequest: 2 * MINUTE,
  untilReports: 3 * HOUR,
  batteryFactor: 1,
}
const over = { ...live, isScored: false }

// Waits count from the last request, 2 minutes ago: 30 - 2 = 28 for a late period, 5 - 2 = 3 for a
// mismatch, doubled to 6 on a low battery. After an hour nothing is left to wait, so the result is
// 0, not a negative number. In the last row the period is still being scored, which forces the
// request; in the row before it scoring is over.
it.each<[string, ReportSituation, after: number | undefined, force?: boolean]>([
  ['live feeds keep them right', live, undefined],
  ['the season has not begun', { ...over, week: 0, wantedWeek: 0 }, undefined],
  ['another period has begun', { ...over, wantedWeek: 7, isNewPeriod: true }, 0, false],
  ['the address names an old period', { ...over, isFixed: true, isNewPeriod: true }, undefined],
  ['the report of the new period is late', { ...over, wantedWeek: 7 }, 28 * MINUTE, true],
  ['the feed knows another golfer', { ...live, isMismatch: true }, 3 * MINUTE, true],
  [
    'the feed knows another golfer, on a low battery',
    { ...live, isMismatch: true, batteryFactor: 2 },
    6 * MINUTE,
    true,
  ],
  ['the feed has known another golfer for long', { ...live, isMismatch: true, sinceRequest: HOUR }, 0, true],
  ['the stored scores are old', { ...live, isExpired: true, sinceRequest: HOUR }, 0, false],
  ['the server had none yet', { ...live, isEmpty: true }, 3 * MINUTE, false],
  ['scoring has ended', over, 3 * HOUR, false],
  ['the team sees no live scores', { ...live, seesLive: false }, 3 * HOUR, true],
])('loads the scores again only when live feeds cannot keep them right: %s', (_, situation, after, force) => {
  expect(nextReload(situation)).toEqual(after === undefined ? undefined : { after, force })
})
