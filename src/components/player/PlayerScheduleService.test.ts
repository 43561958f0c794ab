/*
 * Checks how long a week's tournaments stay cached, what callers get when the server or the
 * network fails, and how live updates reach a list that a screen already holds. The tests set
 * replies on a fake game server, call the service, move the clock and then look at the result, the
 * expiry or the number of requests sent. Clock and server are set up again before each test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { DAY, HOUR, isoDay, MINUTE } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { startGameServer } from '../../../tests/gameServer'
import { usePlayerScheduleService } from './PlayerScheduleService'

const NOW = new Date(2026, 5, 12, 14, 5).getTime()

let server: ReturnType<typeof startGameServer>
const requests = (end: string) => server.sent.filter(({ path }) => path.endsWith(end)).length
const wait = (time: number) => vi.setSystemTime(Date.now() + time)

/** Returns a server date that is this many ms after `NOW`. */
const from = (time: number) => {
  const date = new Date(NOW + time)
  // The seconds are cut off. Nothing is lost, because `NOW` is a full minute and the tests pass
  // whole minutes: `from(HOUR)` ends in "15:05".
  return `${isoDay(date)} ${date.toTimeString().slice(0, 5)}`
}
const open = { id: 7, location: 'Open', status: 'Not Started' }

beforeEach(async () => {
  // Only `Date` is faked, so real timers and promises still run and the tests can await replies.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  server = startGameServer()
  await useGameService().load()
  // The next trading window also limits the cache time. Without it, the cases below depend only on
  // the tournaments and the 12-hour limit.
  delete useGameService().getDetails().next
  return () => vi.useRealTimers()
})

it('lists the tournaments of a week, and requests them once', async () => {
  const odd = [{ status: 'bye' }, { ...open, status: 'Cancelled' }, { ...open, location: '' }]
  server.replies['/schedule/5'] = { event: [...odd, open] }
  const service = usePlayerScheduleService()
  // 5 and "5" give the same cache key, so the second call joins the request that is already
  // running.
  expect(await Promise.all([service.findByWeek(5), service.findByWeek('5')])).toEqual([[open], [open]])
  expect(requests('/schedule/5')).toBe(1)
})

describe('a schedule is requested again', () => {
  // A cache time is the start plus 89 hours, but at least 30 minutes and at most 12 hours. A start
  // 85 hours ago leaves 4 hours; one 95 hours ago gives -6, so 30 minutes apply. Finished
  // tournaments don't count, which leaves the 12 hours.
  it.each([
    ['after half a day', 12 * HOUR, { start: from(2 * DAY) }],
    ['once a tournament must be over', 4 * HOUR, { start: from(-85 * HOUR), status: 'Round 4' }],
    ['every half hour while it goes on', 30 * MINUTE, { start: from(-95 * HOUR), status: 'Suspended' }],
    ['after half a day when it is over', 12 * HOUR, { start: from(-95 * HOUR), status: 'Finished' }],
  ])('%s', async (_, time, event) => {
    server.replies['/schedule/5'] = { event: { ...open, ...event } }
    const service = usePlayerScheduleService()
    await service.findByWeek(5)
    wait(time - MINUTE)
    expect(service.hasExpired(5)).toBe(false)
    wait(MINUTE)
    expect(service.hasExpired(5)).toBe(true)
  })

  it('when the next trading window opens', async () => {
    useGameService().getDetails().next = { START_DATE: from(3 * HOUR) }
    const service = usePlayerScheduleService()
    await service.findByWeek(5)
    wait(3 * HOUR)
    expect(service.hasExpired(5)).toBe(true)
  })
})

it('keeps the cached tournaments after an error on the server', async () => {
  const service = usePlayerScheduleService()
  server.replies['/schedule/5'] = { error: 'Server too busy.' }
  expect(await service.findByWeek(5)).toEqual([])
  // The error has cached an empty list for five minutes. After six, the service asks again without
  // `force`.
  wait(6 * MINUTE)
  server.replies['/schedule/5'] = { event: open }
  expect(await service.findByWeek(5)).toEqual([open])
  server.replies['/schedule/5'] = { error: 'Server too busy.' }
  // The list is still fresh, so only `force` sends the request that fails here.
  expect(await service.findByWeek(5, true)).toEqual([open])
})

it('fails without a network if no tournaments are cached', async () => {
  const service = usePlayerScheduleService()
  server.replies['/schedule/5'] = {}
  expect(await service.findByWeek(5)).toEqual([])
  // An empty cached list counts as none, so the network error reaches the caller.
  server.replies['/schedule/5'] = new Error('No network')
  await expect(service.findByWeek(5, true)).rejects.toThrow('Cannot access. Check network connection.')
  useSettingsService().setOnline(false)
  // Offline, a call without `force` returns before any request, so it can't fail.
  expect(await service.findByWeek(6)).toEqual([])
})

it.each([
  ['the nearest', [{ start: 3 * HOUR }, { start: HOUR }], 1],
  ['the first of two at the same time', [{ start: HOUR }, { start: HOUR }], 0],
  ['one that is a little late', [{ start: HOUR }, { start: -4 * MINUTE }], 1],
  ['none that runs', [{ start: HOUR, status: 'Suspended' }, { start: -6 * MINUTE }], undefined],
])('the next tournament is %s', async (_, events, index) => {
  server.replies['/schedule/5'] = {
    event: events.map(({ start, ...event }, id) => ({ ...open, ...event, id, start: from(start) })),
  }
  const next = await usePlayerScheduleService().nextGame(5)
  // The ids are the indexes in the table. Index 0 is a valid result, hence `??` and not `||`.
  expect(next && next.id).toBe(index ?? false)
})

it('writes live updates into the lists on the screens', async () => {
  const service = usePlayerScheduleService()
  const start = from(-HOUR)
  server.replies['/schedule/12'] = {
    event: [
      { ...open, start },
      { ...open, id: 8, start },
    ],
  }
  const shown = await service.findByTeam('ABC', 12)
  const weather = {
    TYPE: 'Sunny',
    TEMPERATURE: 72,
    WIND_SPEED: '8 mph',
    START_DATE: '2023-04-13 00:00',
    X: null,
  }
  server.replies['liveplayers.cgi'] = {
    event: { EVENT_ID: '8', LOCATION: 'Open', STATUS: 'Round 1', START_DATE: start, weather },
  }
  await service.findByLiveStats(12)
  // Must be the same array, not an equal one: live data has its own cache key and is copied into
  // the shared records.
  expect(await service.findByTeam('ABC', 12)).toBe(shown)
  expect(shown.map(({ status }) => status)).toEqual(['Not Started', 'Round 1'])
  expect(shown[1]!.weather).toEqual([{ type: 'Sunny', temp: 72, wind: '8 mph', day: 'Thu' }])
  expect(await service.findByTeam('F.A.', 12)).toEqual([])
})

it('requests live tournaments again when the next one starts', async () => {
  const service = usePlayerScheduleService()
  server.replies['/schedule/12'] = { event: { ...open, start: from(20 * MINUTE) } }
  server.replies['liveplayers.cgi'] = {}
  // The empty live reply is cached until play starts, which the service reads from this cached
  // schedule. Requests therefore go out at 0 and 20 minutes, but not at 19.
  await service.findByWeek(12)
  for (const time of [0, 19 * MINUTE, MINUTE]) {
    wait(time)
    await service.findByLiveStats(12)
  }
  expect(requests('liveplayers.cgi')).toBe(2)
})
