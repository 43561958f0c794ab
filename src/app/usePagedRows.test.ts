/*
 * Checks how `usePagedRows` merges newly read pages into the rows on display, using the real news
 * service against a simulated game server. Tests change the server's list or the connection after
 * two pages are loaded, then compare the rows with the server's current order.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { HOUR } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePlayerNewsService } from '@/components/news/PlayerNewsService'
import { startGameServer } from '../../tests/gameServer'
import { usePagedRows } from './usePagedRows'

let server: ReturnType<typeof startGameServer>
const inWorld = () => server.world.golferNews.map(({ id }) => Number(id))

beforeEach(() => {
  // Undoes the faked `Date` that a test below leaves behind.
  vi.useRealTimers()
  server = startGameServer()
})

/** Returns a list of golfer news with two pages loaded. */
async function showTwoPages() {
  const { getArticles: read, getTotal } = usePlayerNewsService()
  const list = usePagedRows({ read, getTotal, kept: [] })
  await list.load()
  await list.loadMore()
  const shown = () => list.rows.value.map(({ id }) => Number(id))
  expect(shown()).toEqual(inWorld().slice(0, 40))
  return { ...list, shown }
}

it('adds new entries at the top when several pages are shown', async () => {
  const { load, shown } = await showTwoPages()
  server.world.golferNews.unshift({ ...server.world.golferNews[0]!, id: '990001' })
  // Only `Date` is faked, so awaited requests still finish on real timers. The first page now
  // holds 1 new entry and 19 shown ones; the 21 rows after them make 41, cut to 40.
  vi.useFakeTimers({ now: Date.now() + HOUR, toFake: ['Date'] })
  await load()
  expect(shown()).toEqual(inWorld().slice(0, 40))
})

it('shows entries that come back in the middle of the list', async () => {
  const missing = server.world.golferNews.splice(5, 1)
  const { load, shown } = await showTwoPages()
  server.world.golferNews.splice(5, 0, ...missing)
  // The fresh first page ends with the 19th shown row and has no new entry at its top. As 0 + 19
  // isn't 20, `load` reads both pages again instead of joining them.
  await usePlayerNewsService().getArticles(0, true)
  await load()
  expect(shown()).toEqual(inWorld().slice(0, 40))
})

it.each([
  ['the server is busy', () => (server.replies['/news/'] = { error: 'Busy.' })],
  ['there is no connection', () => useSettingsService().setOnline(false)],
])('doesn’t take cached entries for the next page if %s', async (_, fail) => {
  const { loadMore, shown } = await showTwoPages()
  fail()
  await expect(loadMore()).rejects.toThrow()
  delete server.replies['/news/']
  useSettingsService().setOnline(true)
  // The failed call left the page number as it was, so this asks for the third page again and
  // skips none.
  await loadMore()
  expect(shown()).toEqual(inWorld().slice(0, 60))
})

it('doesn’t call a list empty that was never loaded', async () => {
  await showTwoPages()
  const { getArticles: read, getTotal, clearCache } = usePlayerNewsService()
  clearCache()
  useSettingsService().setOnline(false)
  const { load, status } = usePagedRows({ read, getTotal, kept: [] })
  await load()
  expect(status.value).toBe('failed')
})
