/*
 * Checks the golfers' service through its requests and results: the list in pages, searches,
 * selected golfers, full records and live points. The tests share a fake game server whose replies
 * they replace, and they move a faked clock to let cached copies expire. Many expectations depend
 * on the order of calls, because an earlier call fills the cache that a later one reads.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { startGameServer } from '../../../tests/gameServer'
import { usePlayerService } from './PlayerService'

let server: ReturnType<typeof startGameServer>
/** Lists the page, search text or golfer ids of each request for golfers. */
const asked = () =>
  server.sent
    .filter(({ path }) => path.includes('/player/'))
    .map(({ fields: { page, search, playerid } }) => page ?? search ?? playerid)

beforeEach(async () => {
  // The clock starts at the real time and then stands still until a test moves it, so dates in the
  // tests are relative to `Date.now()`. Timers stay real.
  vi.useFakeTimers({ toFake: ['Date'] })
  server = startGameServer()
  await useGameService().load()
  return () => vi.useRealTimers()
})

/**
 * `to` is excluded: `golfers(1, 41)` makes the 40 ids from 1 to 40, one full page.
 */
const golfers = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => ({ id: String(from + index), name: 'Marsh, Alden' }))
const offline = () => useSettingsService().setOnline(false)
/**
 * Replaces the reply for this path with an error, so that requests to it fail from now on, even
 * forced ones.
 */
const broken = (end: string) => (server.replies[end] = new Error('No network'))

describe('the list by salary', () => {
  it('opens with all cached pages and sends no request', async () => {
    const service = usePlayerService()
    const first = await service.findAll()
    const second = await service.findAll(1)
    expect([first.length, second.length]).toEqual([40, 40])
    expect(service.getPages()).toBeGreaterThan(1)
    expect(service.getPageCount()).toBe(1)
    // Page numbers start at 0, so a page count of 1 means that pages 0 and 1 are cached. The
    // second argument 0 asks for all pages from the first one on, and `asked` shows that both came
    // from the cache.
    expect(await service.findAll(service.getPageCount(), 0)).toEqual([...first, ...second])
    expect(asked()).toEqual(['0', '1'])
  })

  it('has no gap after the clean-up has removed earlier pages', async () => {
    const service = usePlayerService()
    await service.findAll(1, 0)
    service.clearCache()
    const third = await service.findAll(2)
    // After the clean-up, asking for page 2 alone loads pages 0 and 1 first. The list is joined
    // from its pages, so a missing one would leave a gap.
    expect(asked()).toEqual(['0', '1', '0', '1', '2'])
    // Skips the 80 golfers of pages 0 and 1.
    expect((await service.findAll(2, 0)).slice(80)).toEqual(third)
  })

  it('loads a page and all later ones again if their order has changed', async () => {
    const service = usePlayerService()
    server.replies['/player/'] = { player: golfers(1, 41), page: { total: 2 } }
    await service.findAll()
    server.replies['/player/'] = { player: golfers(41, 81), page: { total: 2 } }
    await service.findAll(1)
    // The new page 1 has the ids 38 to 77, so 38 to 40 are now on both pages. The joined list must
    // show them once: 1 to 77, which is 77 golfers. Page 0 has to stay cached, or the ids 1 to 37
    // would be lost.
    server.replies['/player/'] = { player: golfers(38, 78) }
    await service.findAll(1, true)
    const ids = (await service.findAll(9, 0)).map(({ id }) => Number(id))
    expect(ids).toEqual(Array.from({ length: 77 }, (_, index) => index + 1))
  })

  it('ends when the server has no more golfers, and is empty before there are any', async () => {
    const service = usePlayerService()
    server.replies['/player/'] = { error: 'Sorry, no golfers found.' }
    expect(await service.findAll()).toEqual([])
    // -1 means that there isn't even a page 0, whereas the page count stays at 0.
    expect([service.getPages(), service.getPageCount()]).toEqual([-1, 0])
  })

  it('is shown offline whatever its age, and a failed reload is reported only if there are no cached golfers', async () => {
    const service = usePlayerService()
    const first = await service.findAll()
    // Nine hours later.
    vi.setSystemTime(Date.now() + 9 * 60 * MINUTE)
    offline()
    expect(await service.findAll()).toEqual(first)
    // Page 3 was never loaded. Offline this gives an empty list, not an error.
    expect(await service.findAll(3)).toEqual([])
    expect(asked()).toEqual(['0'])
    broken('/player/')
    expect(await service.findAll(0, true)).toEqual(first)
    // Page 1 has no cached golfers to fall back on, unlike page 0 above, so the caller gets the
    // error.
    await expect(service.findAll(1, true)).rejects.toThrow('Cannot access. Check network connection.')
  })
})

it('searches for "-" if the text is empty, and caches each search separately', async () => {
  const service = usePlayerService()
  const all = await service.findByKeyword(' ')
  const some = await service.findByKeyword('marsh')
  expect(all).toHaveLength(40)
  expect(some.every(({ name }) => /marsh/i.test(name))).toBe(true)
  // Loading the game has sent requests too, so only the last two are compared.
  expect(server.sent.slice(-2).map(({ fields }) => fields.search)).toEqual(['-', 'marsh'])
  expect([service.pagesByKeyword('') > 0, service.pagesByKeyword('marsh')]).toEqual([true, 0])
})

// Case, word order, accents and the form of the apostrophe don't matter, and part of a name is
// enough. All words must fit the same golfer: "Alden Thessaly" finds nobody, although there is a
// golfer called Alden.
it.each([
  ['Alden Marsh', ['Marsh, Alden']],
  ['Marsh, Alden', ['Marsh, Alden']],
  ['alden varrick iii', ['Varrick, III, Alden']],
  ['Pascal O’Dwennin', ["O'Dwennin, Pascal"]],
  ['o’dw', ["O'Dwennin, Pascal"]],
  ['Mikkel Sörvall', ['Sörvall, Mikkél']],
  ['Alden Thessaly', []],
])('finds golfers by "%s"', async (typed, names) => {
  expect((await usePlayerService().findByKeyword(typed)).map(({ name }) => name)).toEqual(names)
})

it('returns the right golfers to each of several callers', async () => {
  const service = usePlayerService()
  const [a, b, c] = (await service.findAll()).map(({ id }) => id)
  const ids = (players: { id: unknown }[]) => players.map(({ id }) => id)
  // Both calls run at the same time, and neither may get the other's golfer.
  const [one, two] = await Promise.all([service.findBySelected([a!]), service.findBySelected([b!])])
  expect([ids(one), ids(two)]).toEqual([[a], [b]])
  offline()
  // The result follows the order of the ids asked for, not the order in which they were loaded.
  expect(ids(await service.findBySelected([b!, a!]))).toEqual([b, a])
  broken('/player/')
  // `c` was never selected before. One golfer that can't be loaded fails the whole call, even
  // though `a` has been loaded.
  await expect(service.findBySelected([a!, c!])).rejects.toThrow('Cannot access.')
})

it('returns a golfer’s full record, and rejects ids that aren’t numbers', async () => {
  const service = usePlayerService()
  const { id } = (await service.findAll())[0]!
  const bio = await service.findById(id)
  expect(bio.player.id).toBe(id)
  // The periods come with the newest first.
  expect(bio.stats.map((period) => Number(period.id))).toEqual([12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1])
  expect(service.hasExpired(id)).toBe(false)
  await expect(service.findById('7/../../x')).rejects.toThrow('No player selected.')
})

describe('live points', () => {
  const start = (minutes: number) =>
    useDateService()
      .format(new Date(Date.now() + minutes * MINUTE), 'iso')
      .slice(0, 16)

  // The number is the cache time in minutes, so 0.25 is 15 seconds. A start 4000 minutes away is
  // cut to 60, and a tournament that should have begun an hour ago but is "Not Started" gives 15
  // seconds.
  it.each([
    ['while a tournament is live', 0.25, { event: { EVENT_ID: 1 } }, []],
    ['until the next tournament begins', 20, {}, [{ start: 20, status: 'Not Started' }]],
    ['briefly when play should have begun', 0.25, {}, [{ start: -60, status: 'Not Started' }]],
    ['an hour at most', 60, {}, [{ start: 4000, status: 'Not Started' }]],
    ['an hour when all is over', 60, {}, [{ start: -60, status: 'Finished' }]],
  ])('are cached as long as they are right, %s: %d min', async (_, minutes, feed, events) => {
    server.replies['liveplayers.cgi'] = {
      ...feed,
      player: [{ RPPLAYERID: 7, total: 1 }, { RPPLAYERID: '8' }],
    }
    // The location is needed because the schedule drops tournaments without one.
    server.replies['/schedule/12'] = {
      event: events.map((event) => ({ ...event, start: start(event.start), location: 'Open' })),
    }
    const service = usePlayerService()
    expect((await service.findByLiveStats({ id: '7' }, 12)).player).toEqual({ id: '7', total: 1 })
    // If the feed names no tournament, the service looks up the schedule for the next start, and
    // it may still be doing so when the points are returned.
    if (!('event' in feed)) await vi.waitFor(() => expect(server.sent.at(-1)!.path).toContain('/schedule/12'))
    // Lets the schedule's reply be processed before the clock moves. Otherwise the cache time
    // could be worked out from the wrong moment.
    await new Promise((done) => setTimeout(done))

    const count = () => server.sent.filter(({ path }) => path.endsWith('liveplayers.cgi')).length
    // Stop one second before the copy expires. The extra 0.01 is needed because server dates have no seconds.
    vi.setSystemTime(Date.now() + (minutes - 1.01) * MINUTE)
    // With 20 minutes, the clock is now at 18.99 and the copy must still be used. With 0.25 it has
    // gone back by 0.76, so a call here would prove nothing.
    if (minutes > 1) await service.findByLiveStats({ id: '7' }, 12)
    expect(count()).toBe(1)
    // Ends 0.01 minutes after the cache time, such as 20.01 or 0.26, so the next call must send a
    // request.
    vi.setSystemTime(Date.now() + 1.02 * MINUTE)
    await service.findByLiveStats({ id: '7' }, 12)
    expect(count()).toBe(2)
  })

  it('are requested only while the period is scored', () =>
    expect(usePlayerService().findByLiveStats({ id: '7' }, 3)).rejects.toThrow(
      'Live stats is off for week #3.',
    ))
})
