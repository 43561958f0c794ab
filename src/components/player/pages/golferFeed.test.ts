/*
 * Feeds live scores into the records of a golfer's page and checks what changes in them. `page`
 * builds the shown records and `feed` one answer. The tests pass several answers to the same page,
 * because `followGolfer` writes into it and later calls depend on what earlier ones left there.
 */
import { reactive } from 'vue'
import { expect, it } from 'vitest'
import type { LiveGolfer } from '@/components/player/PlayerService'
import type { PeriodStats } from '@/components/player/readPeriodStats'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import { followGolfer } from './golferFeed'
import { seasonTotal } from './golferPeriods'

const open: ScheduleEvent = { id: 1, location: 'Open', start: 'begun', status: 'Round 2' }
const next: ScheduleEvent = { id: 2, location: 'Cup', start: 'ahead', status: 'Not Started' }
const until = (start?: string) => (start === 'begun' ? -1 : 1)
const moment = { period: 7, playoffs: 0, isLastDay: false, until }

/**
 * Copies the tournaments, because `followGolfer` overwrites their status and would carry it into
 * the next test.
 */
const page = (...stats: PeriodStats[]) => reactive({ schedule: [{ ...open }, { ...next }], stats })
const feed = (total?: string, headline?: string, status?: string): LiveGolfer => ({
  event: status ? [{ ...open, status }] : [],
  player: { id: 9, total, headline },
  arrived: 0,
  isOld: false,
})

it('updates the points, but ignores texts that are no numbers', () => {
  const shown = page({ id: '7', total: 100 }, { id: 6, total: '12.25' }, { id: 5, total: '-' })
  const { changes } = followGolfer(shown, feed('120', 'T2', 'Round 2'), moment)
  expect(shown.stats[0]).toMatchObject({ total: 120, headline: 'T2', isLive: true })
  expect([...changes.keys()]).toEqual([shown.stats[0]])
  // 120 + 12.25. The "-" of period 5 is no number, so it is left out.
  expect(seasonTotal(shown.stats)).toBe(132.25)
  expect(followGolfer(shown, feed('-', 'T2', 'Round 2'), moment).changes.size).toBe(0)
  expect(shown.stats[0]!.total).toBe(120)
})

it('adds a new period once, above the others', () => {
  const shown = page({ id: 6, total: 5, isLive: true })
  // Even without points, a tournament that has begun is enough to add period 7. The next call must
  // find that entry and not add another.
  followGolfer(shown, feed(), moment)
  followGolfer(shown, feed('3', undefined, 'Round 2'), moment)
  expect(shown.stats.map(({ id, total, isLive }) => [id, total, isLive])).toEqual([
    [7, 3, true],
    [6, 5, false],
  ])
  expect(shown.stats[0]!.event).toMatchObject([{ location: 'Open' }])
})

it('ends a tournament that is missing in the feed only on the last day', () => {
  const shown = page({ id: 7 })
  const status = () => shown.schedule[0]!.status
  followGolfer(shown, feed('1', '', 'End of Round 2'), moment)
  followGolfer(shown, feed('1'), moment)
  expect(status()).toBe('End of Round 2')
  // On the last day, the feed is empty until the last round starts. The tournament isn't over yet.
  followGolfer(shown, feed('1'), { ...moment, isLastDay: true })
  expect(status()).toBe('End of Round 2')
  // Being in the feed on the last day sets `isClosing`. Only then does the next empty feed finish
  // the tournament.
  followGolfer(shown, feed('1', '', 'Round 4'), { ...moment, isLastDay: true })
  followGolfer(shown, feed('1'), { ...moment, isLastDay: true })
  expect(status()).toBe('Finished')
  expect(shown.stats[0]!.isLive).toBe(false)
})
