/*
 * Checks how long a golfer's weekly statistics stay cached and that a failure isn't kept. Each
 * test puts a raw reply in server.replies, calls findByWeek and counts the requests in
 * server.sent, while the clock moves only when a test sets it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { HOUR, isoDay, MINUTE } from '@/app/clock/calendar'
import { useGameService } from '@/components/game/GameService'
import { startGameServer } from '../../../tests/gameServer'
import { usePlayerStatsService } from './PlayerStatsService'

const NOW = new Date(2026, 5, 12, 14, 5).getTime()

let server: ReturnType<typeof startGameServer>
const player = { id: '7', name: 'Marsh, Alden' }
const from = (time: number) => {
  const date = new Date(NOW + time)
  return `${isoDay(date)} ${date.toTimeString().slice(0, 5)}`
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  server = startGameServer()
  await useGameService().load()
  // Whatever loading the game has sent must not count towards the requests of findByWeek.
  server.sent.length = 0
  return () => vi.useRealTimers()
})

it.each([
  ['seconds while a value is live', MINUTE / 2, { details: [{ live: 'N' }, { live: 'Y' }] }],
  ['a quarter of an hour between rounds', 15 * MINUTE, { details: { live: 'N' } }],
  ['until the tournament begins', 2 * HOUR, { event: { start: from(2 * HOUR), status: 'Not Started' } }],
  ['moments while it runs', MINUTE / 4, { event: { start: from(-HOUR), status: 'Suspended' } }],
  ['half a day when all is over', 12 * HOUR, { event: { start: from(-HOUR), status: 'Finished' } }],
])('statistics are cached %s', async (_, time, stats) => {
  server.replies['/stats/11'] = { player, stats: { id: 11, ...stats } }
  const { findByWeek } = usePlayerStatsService()
  // The waits add up to 0, time - 1 and exactly time. The first call asks, the second still finds
  // the copy and the third asks again, hence two requests.
  for (const wait of [0, time - 1, 1]) {
    vi.setSystemTime(Date.now() + wait)
    await findByWeek('7', 11)
  }
  expect(server.sent).toHaveLength(2)
})

it('an error is not cached', async () => {
  server.replies['/stats/11'] = { stats: { id: 11 } }
  const { findByWeek } = usePlayerStatsService()
  for (const _ of [1, 2]) await expect(findByWeek('7', 11)).rejects.toThrow('Player stats not available.')
  await expect(findByWeek('7', 13)).rejects.toThrow('Week 13 not yet scored.')
  // Both calls for week 11 reached the server, but week 13 was refused before anything was sent.
  expect(server.sent).toHaveLength(2)
})
