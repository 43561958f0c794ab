import { expect, it } from 'vitest'
import { nextReload, type Situation } from './nextReload'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

const live: Situation = {
  week: 6,
  wanted: 6,
  isFixed: false,
  isNewPeriod: false,
  isScored: true,
  seesLive: true,
  isUnfit: false,
  isExpired: false,
  since: 2 * MINUTE,
  reports: 3 * HOUR,
  batteryFactor: 1,
}
const over = { ...live, isScored: false }

it.each<[string, Situation, after: number | undefined, force?: boolean]>([
  ['live feeds do', live, undefined],
  ['the season has not begun', { ...over, week: 0, wanted: 0 }, undefined],
  ['another period has begun', { ...over, wanted: 7, isNewPeriod: true }, 0, false],
  ['the address names an old period', { ...over, isFixed: true, isNewPeriod: true }, undefined],
  ['the report of the new period is late', { ...over, wanted: 7 }, 28 * MINUTE, false],
  ['the feed knows another golfer', { ...live, isUnfit: true }, 3 * MINUTE, true],
  ['the same on a low battery', { ...live, isUnfit: true, batteryFactor: 2 }, 6 * MINUTE, true],
  ['the feed still does not fit', { ...live, isUnfit: true, since: HOUR }, 0, true],
  ['the stored scores are old', { ...live, isExpired: true, since: HOUR }, 0, false],
  ['scoring has ended', over, 3 * HOUR, false],
  ['the team sees no live scores', { ...live, seesLive: false }, 3 * HOUR, true],
])('loads the scores anew when live feeds cannot mend them: %s', (_, situation, after, force) => {
  expect(nextReload(situation)).toEqual(after === undefined ? undefined : { after, force })
})
