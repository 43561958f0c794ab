/*
 * Tests the paged golfer news against a test server that records the requests it gets. Most tests
 * load some pages, change what the server publishes or replies, and then read the list again with
 * `0` as the second argument, which returns all articles up to the end of that page. Where it
 * matters whether a request was sent, `asked()` gives the fields of the news requests so far, in
 * their order.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { HOUR } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { startGameServer } from '../../../tests/gameServer'
import { usePlayerNewsService } from './PlayerNewsService'

let server: ReturnType<typeof startGameServer>
const asked = () => server.sent.filter(({ path }) => path.includes('/news')).map(({ fields }) => fields)
const ids = (articles: { id: unknown }[]) => articles.map(({ id }) => Number(id))

beforeEach(() => {
  // One test below leaves the fake clock running. Without this, the `setTimeout` waits of a later
  // test would never end.
  vi.useRealTimers()
  server = startGameServer()
})

/** Publishes an article, which moves all others down by one on the server's pages. */
function publish(): number {
  const [newest] = server.world.golferNews
  const id = String(Number(newest!.id) + 1)
  server.world.golferNews.unshift({ ...newest!, id })
  return Number(id)
}

it('joins the pages of a list without gaps or repeats, even if articles are published meanwhile', async () => {
  const { getArticles, getTotal, getPageCount } = usePlayerNewsService()
  const all = ids(server.world.golferNews)
  expect(ids(await getArticles())).toEqual(all.slice(0, 20))
  // Page 1 of the server now starts with the articles at places 17 to 19, which the list already
  // holds. Reversed, because the last one published is the newest.
  const fresh = [publish(), publish(), publish()].reverse()
  await getArticles(1)
  await getArticles(2)
  // The three new articles must not show up here, since they belong above the first page and come
  // only with a refresh.
  expect(ids(await getArticles(2, 0))).toEqual(all.slice(0, getPageCount() * 20 + 20))
  expect([getPageCount(), getTotal()]).toEqual([2, 2])
  expect(ids(await getArticles(0, true))).toEqual([...fresh, ...all].slice(0, 20))
})

it('requests the first page again when a later page shows that it is outdated', async () => {
  const { getArticles } = usePlayerNewsService()
  await getArticles()
  const id = publish()
  await getArticles(1)
  expect(ids(await getArticles())[0]).toBe(id)
  // `fetchNews` adds `_` only to forced requests, so this shows that the outdated list was
  // refreshed without `force` from the caller. The server counts pages from 1.
  expect(asked().at(-1)).toMatchObject({ page: '1', _: expect.any(String) })
})

it('also loads the skipped pages between two requested ones', async () => {
  const { getArticles } = usePlayerNewsService()
  await getArticles(0, true)
  // Page 1 has to be fetched first, or the articles at places 20 to 39 would be missing.
  await getArticles(2)
  expect(ids(await getArticles(2, 0))).toEqual(ids(server.world.golferNews))
})

it('leaves no gap when a refresh overtakes a later page', async () => {
  const { getArticles } = usePlayerNewsService()
  await getArticles(1)
  const [releasePage, later] = [server.holdReplies(), getArticles(2)]
  // Pages 0 and 1 took two requests, so the third is the one for page 2, whose reply is held back.
  await vi.waitFor(() => expect(asked()).toHaveLength(3))
  const [releaseRefresh, refresh] = [server.holdReplies(), getArticles(0, true)]
  await new Promise((done) => setTimeout(done))
  releaseRefresh()
  // Gives the refresh time to finish before page 2 arrives. The refresh starts the list over, so
  // page 2 must not be joined directly to page 0.
  await new Promise((done) => setTimeout(done, 20))
  releasePage()
  await Promise.all([later, refresh])
  expect(ids(await getArticles(2, 0))).toEqual(ids(server.world.golferNews))
})

it('returns the stored articles, however old, when the server cannot be reached', async () => {
  const { getArticles, hasExpired } = usePlayerNewsService()
  const kept = await getArticles()
  vi.useFakeTimers({ now: Date.now() + HOUR })
  expect(hasExpired()).toBe(true)
  server.replies['/news/'] = { error: 'Back in a minute.' }
  expect(await getArticles()).toEqual(kept)
  useSettingsService().setOnline(false)
  expect(await getArticles()).toEqual(kept)
  // The first load and the failed attempt; while offline, nothing is sent.
  expect(asked()).toHaveLength(2)
})

it.each([
  ['an error', { error: 'Back in a minute.' }, 'Back in a minute.'],
  ['no reply', new Error(), 'Cannot access. Check network connection.'],
])('without a stored copy, fails with %s', async (_, reply, message) => {
  server.replies['/news/'] = reply
  await expect(usePlayerNewsService().findByFeatured()).rejects.toThrow(message)
})

it('reads articles as the servers write them', async () => {
  const player = { id: 33010, name: 'Marsh, Alden', status: { name: 'Injured', headline: 'Out: wrist' } }
  server.replies['/news/'] = {
    page: { current: '1', total: '1' },
    news: [
      { id: 9, headline: ' He&#8217;s&nbsp;back &amp; well ', rank: '1', player },
      { id: 9, headline: 'Again' },
      { headline: 'Nobody knows me' },
      null,
    ],
  }
  const team = { id: 512 }
  // Of the four entries one is left: the second repeats id 9, the third has no id, and the last is
  // no record.
  const [article, ...others] = await usePlayerNewsService().findByTeamId(team)
  expect(article).toMatchObject({ id: 9, rank: 1, player: { status: { injured: 'Out: wrist' } } })
  expect(others).toEqual([])
  expect(asked()[0]).toMatchObject({ teamid: '512', view: 'team' })

  server.replies['/news/'] = { error: 'No News found.' }
  // "No News found." counts as an empty list, not as an error. It takes `force` to get there,
  // because the team's article from above is still stored under the same id.
  expect(await usePlayerNewsService().findByTeamId('512', 0, true)).toEqual([])
})
