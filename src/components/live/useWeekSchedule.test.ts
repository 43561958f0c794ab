/*
 * Checks the two pure functions behind the schedule: `followSchedule`, which compares it with a
 * live feed, and `currentTournaments`, which picks what to show. Both get the time through
 * `until`, so no clock has to be faked.
 */
import { expect, it } from 'vitest'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import { currentTournaments, followSchedule } from './useWeekSchedule'

const HOUR = 3_600_000
/** The tests write tee times as hours from now. */
const until = (start?: string) => Number(start) * HOUR
const game = (id: number, start: number, status: string, isLive?: boolean): ScheduleEvent => ({
  ...{ id, start: String(start), status, isLive },
})

it.each<[string, ScheduleEvent[], ScheduleEvent[], isRight: boolean]>([
  ['not begun', [game(1, 5, 'Not Started')], [], true],
  ['begun', [game(1, -1, 'Not Started')], [game(1, -1, 'Round 1')], true],
  ['over for the day', [game(1, -12, 'End of Round 1')], [], true],
  ['late', [game(1, -1, 'Not Started')], [], false],
  ['gone from the feed in play', [game(1, 1, 'Round 2', true)], [], false],
  ['unknown', [game(1, 5, 'Not Started')], [game(2, 0, 'Round 1')], false],
])('tells whether the schedule still holds for a tournament that is %s', (_, games, feed, isRight) => {
  // A start of -1 is 60 minutes ago, past the ten minutes a tournament has to appear in the feed.
  // The one that started 12 hours ago is excused by its status, a break.
  expect(followSchedule(games, feed, until)).toBe(isRight)
})

it.each([
  ['the one to come, not the one long over', [game(1, -70, 'Finished'), game(2, 1, 'Not Started')], [2]],
  ['the one being played', [game(1, -1, 'Not Started'), game(2, -1, 'Round 1', true)], [2]],
  ['both while neither has begun', [game(1, 1, 'Not Started'), game(2, 1, 'Not Started')], [1, 2]],
])('picks from several tournaments %s', (_, games, ids) => {
  expect(currentTournaments(games, until).map(({ id }) => id)).toEqual(ids)
})
