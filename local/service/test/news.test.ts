// @vitest-environment node
import { expect, it } from 'vitest'
import { startClient, type Body, type Fields } from './client'

/**
 * The tests in this file share this one client and none of them resets the scene, so the counts
 * 48, 26 and 16 belong to the scene that `startClient()` sets up without an argument.
 */
const season = await startClient()
const { get, signIn } = season

/**
 * Page 1 has to come first, because its `page.total` tells how many requests follow. `Promise.all`
 * keeps the order of the requests, not of the replies, so the joined list is in page order and can
 * be tested for sorting.
 */
async function allPages(path: string, fields: Fields = {}): Promise<Body[]> {
  const first = await get(path, { page: 1, ...fields })
  // With a total of 3 the length is 2, and the indexes 0 and 1 ask for pages 2 and 3. With a total
  // of 1 nothing more is fetched.
  const rest = Array.from({ length: first.page.total - 1 }, (_, index) =>
    get(path, { page: index + 2, ...fields }),
  )
  return [first, ...(await Promise.all(rest))].flatMap(({ news }) => news)
}

it.each([
  ['/golf/razevivez/player/news/', 48],
  ['/golf/razevivez/news/', 26],
])('lists each entry of %s once on all pages, newest first', async (path, count) => {
  const articles = await allPages(path)
  expect(articles).toHaveLength(count)
  const ids = articles.map(({ id }) => Number(id))
  // An id that is on two pages makes the expected list shorter, and a wrong order makes it
  // different, so one comparison finds both.
  expect(ids).toEqual([...new Set(ids)].sort((a, b) => b - a))
  const dates = articles.map(({ date }) => date)
  expect(dates).toEqual([...dates].sort().reverse())
})

it("shows a team's news only to its owner", async () => {
  const fields = { view: 'team', teamid: 1501 }
  const news = await allPages('/golf/razevivez/player/news/', { ...fields, a: await signIn('rowan') })
  expect(news).toHaveLength(16)
  // This uses `get`, since `allPages` passes on nothing but the news and would lose the error.
  expect((await get('/golf/razevivez/player/news/', { ...fields, a: await signIn('poor') })).error).toContain(
    'No news',
  )
})

it('has every article and picture that the news and the blog link to', async () => {
  const articles = await allPages('/golf/razevivez/news/')
  const bodies = await Promise.all(articles.map(async ({ url }) => (await get(url)).content))
  const blog = `${season.blog}/api/get_category_posts/?id=11&count=30`
  const { category, posts } = await (await fetch(blog)).json()
  expect(posts).toHaveLength(category.post_count)
  expect(posts.filter(({ id }: Body) => articles.some((article) => article.id === id))).toEqual([])

  // The origin is put before each `src`, so this suits paths that start with a slash, not complete
  // addresses.
  const pictures = (origin: string, texts: string[]) =>
    texts.flatMap((text) => [...text.matchAll(/src="(.*?)"/g)].map(([, path]) => origin + path))
  const addresses = [
    ...pictures(season.url, bodies),
    ...pictures(
      season.blog,
      posts.map(({ content }: Body) => content),
    ),
  ]
  const types = await Promise.all(
    addresses.map(async (address) => (await fetch(address)).headers.get('Content-Type')),
  )
  // A reply without a content type would add null to the set and fail the next check.
  expect(types.length).toBeGreaterThan(3)
  expect(new Set(types)).toEqual(new Set(['image/svg+xml']))
})
