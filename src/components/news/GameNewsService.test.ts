/*
 * Runs the news list, the article details and the post reader against a test server that is
 * started anew before each test. A test changes `server.world`, which holds the published articles
 * and posts, or puts a canned answer for a part of a path into `server.replies`, and then calls
 * the service. `expected()` works out the merged list from the same world when it is called, so
 * changes to the dates have to come before it.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { startGameServer } from '../../../tests/gameServer'
import { useGameNewsService } from './GameNewsService'
import { readPost } from './readPost'

let server: ReturnType<typeof startGameServer>
const ids = (articles: { id: unknown }[]) => articles.map(({ id }) => String(id))

beforeEach(() => {
  server = startGameServer()
})

/** The merged list: all articles and posts by date, without posts older than a year. */
const expected = () => {
  const year = 365 * 86_400_000
  // The year counts back from the newest game article, so `gameNews` has to be sorted newest
  // first.
  const newest = server.world.gameNews[0]!.date
  const posts = server.world.posts.filter(({ date }) => date > newest - year)
  // The sort is stable: on equal dates the game's article stays ahead of the post, as in
  // `mergeByDate`.
  return ids([...server.world.gameNews, ...posts].sort((a, b) => b.date - a.date))
}

describe('the list', () => {
  it.each([
    ['as they come', 0],
    ['with all posts newer', 1000],
    ['with all posts older', -60],
  ])('merges the pages of both sources, %s', async (_, days) => {
    // Moving the posts back by 60 days also pushes some over the age limit: one that was 310 days
    // old is then 370 days old and drops out.
    for (const post of server.world.posts) post.date += days * 86_400_000
    const { getArticles, getTotal } = useGameNewsService()
    const pages = [await getArticles(0), await getArticles(1), await getArticles(2)]
    expect(ids(pages.flat())).toEqual(expected())
    expect(pages.map(({ length }) => length).slice(0, 2)).toEqual([20, 20])
    // The number of the last page, counted from 0, so 2 stands for three pages.
    expect(getTotal()).toBe(2)
    expect(ids(await getArticles(2, 0))).toEqual(expected())
  })

  it.each([
    ['/get_category_posts/', 'gameNews'],
    ['/razevivez/news/', 'posts'],
  ] as const)('goes on without %s, and asks for it again with the next first page', async (path, other) => {
    const { getArticles, hasExpired } = useGameNewsService()
    server.replies[path] = { error: 'Back in a minute.' }
    // The failed source holds nothing yet, so the page consists of the other one alone.
    expect(ids(await getArticles())).toEqual(ids(server.world[other].slice(0, 20)))
    expect(hasExpired()).toBe(true)
    delete server.replies[path]
    // Needs no `force`: the failure marked the merged list as outdated, which makes its first page
    // due again.
    expect(ids(await getArticles())).toEqual(expected().slice(0, 20))
    expect(hasExpired()).toBe(false)
  })

  it('calls an article missing only if both sources have answered', async () => {
    const { getArticles, findAnew } = useGameNewsService()
    await getArticles()
    expect(await findAnew('none')).toBeUndefined()
    server.replies['/news/'] = new Error()
    await expect(findAnew('none')).rejects.toThrow('Cannot access.')
    // The articles from the first load are still held, so the merge itself doesn't fail even now.
    // The rejection comes from `findAnew`, which sees that the list is outdated.
    server.replies['_posts/'] = new Error()
    await expect(findAnew('none')).rejects.toThrow('Cannot access.')
  })

  it('fails only when both sources fail and no copy is stored', async () => {
    for (const path of ['_posts/', '/news/']) server.replies[path] = new Error()
    await expect(useGameNewsService().getArticles()).rejects.toThrow('Cannot access.')
  })
})

it('completes the links of an article', async () => {
  server.replies['/rules'] = { title: 'What&nbsp;is', content: '<a href="/what is new">New</a>' }
  const { baseUrl } = useSettingsService()
  expect(await useGameNewsService().getDetails({ id: 5, url: '/news/rules' })).toEqual({
    headline: 'What is',
    content: `<a href="${baseUrl}/what%20is%20new">New</a>`,
  })
  // The address is not on the blog's origin, so the game's id goes along; requests for posts carry
  // no such data.
  expect(server.sent.at(-1)!.fields).toMatchObject({ game: '40', version: expect.any(String) })
})

describe('a post of the blog', () => {
  const read = (content: string, title = 'Old ties') =>
    readPost({ id: 7, title, content }, 'https://blog.example/api/get_post/')!.content

  it.each([
    ['<h2>Old &ldquo;ties&rdquo;</h2>\n<p>Half a win.</p>', '<p>Half a win.</p>', 'Old &#8220;ties&#8221;'],
    ['<p>Once.</p><p>Then: Old ties</p>', '<p>Once.</p><p>Then: Old ties</p>'],
    [
      '<p><a class="right" href="/a.png"><img class="big" src="/a.png"></a></p>',
      '<img class="big right" src="https://blog.example/a.png">',
    ],
    ['<p>&nbsp;</p><p><strong> </strong></p><p>A<a href="/x"> </a></p>', '<p>A</p>'],
    ['A $1,000 grand prize, a $5 Grand Prizes', 'A League Championship, a $5 Grand Prizes'],
  ])('%s', (content: string, shown: string, title?: string) => {
    // Rows without a third value pass `undefined`, so the default title "Old ties" applies. The
    // second row relies on it: a title within the text must stay.
    expect(read(content, title)).toBe(shown)
  })

  it('has a summary without the "Continue" link', () => {
    const excerpt = '<p>Look at his shoes. <a href="/more">Continue reading &rarr;</a></p>'
    expect(readPost({ id: 7, title: 'Shoes', excerpt }, '')!.teaser).toBe('Look at his shoes.')
    // A post without a title gives `undefined`, which `fetchPosts` leaves out of its list.
    expect(readPost({ id: 7, excerpt }, '')).toBeUndefined()
  })
})
