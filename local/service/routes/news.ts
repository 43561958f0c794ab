/*
 * Answers with news about golfers, the game's own news, blog posts and the pictures that go with
 * them. Lists are filtered first, then cut into pages by `paged`, and only the entries of that
 * page become records with their dates as text. An empty list of golfer or game news is refused,
 * but an empty list of posts is a normal reply.
 */
import { pictures } from '../data/pictures'
import { page as webPage } from '../pages/html'
import {
  Refusal,
  type Answer,
  type Ask,
  type GolferArticle,
  type Post,
  type Route,
  type World,
} from '../types'
import { lineupPeriod, text } from '../world/calendar'
import { lineupOf } from '../world/lineups'
import { golferRecord } from '../world/records'
import { GAME } from './pages'
import { paged } from './paged'

export const routes: Route[] = [
  { method: 'GET', path: `${GAME}/player/news`, needs: 'open', answer: golferNews },
  { method: 'GET', path: `${GAME}/player/:golfer/news`, needs: 'open', answer: newsOfGolfer },
  { method: 'GET', path: `${GAME}/news`, needs: 'open', answer: gameNews },
  { method: 'GET', path: `${GAME}/news/:article`, needs: 'open', answer: article },
  { method: 'GET', path: '/api/get_category_posts', needs: 'open', answer: posts },
  { method: 'GET', path: '/api/get_post', needs: 'open', answer: post },
  { method: 'GET', path: '/golf/images/news/:picture', needs: 'open', answer: picture },
  { method: 'GET', path: '/api/images/:picture', needs: 'open', answer: picture },
]

// ---------------------------------------------------------------- news about golfers

function golferNews({ params, team }: Ask, world: World): Answer {
  const view = params.get('view')
  // The route is open, so there may be no team. The lineup is then empty, the view "team" matches
  // nothing, and the request ends in the refusal below.
  const lineup = team ? lineupOf(world, team.id, lineupPeriod(world)) : []
  // Each condition applies only to its own view, so a missing or unknown view lists everything. A
  // rank of 0 still counts as featured, because only undefined is left out.
  const chosen = world.golferNews.filter(
    ({ rank, golfer }) =>
      (view !== 'featured' || rank !== undefined) && (view !== 'team' || lineup.includes(golfer)),
  )
  // Checks the whole list, not the page. A page after the end therefore gives an empty `news`
  // without a refusal.
  if (!chosen.length) throw new Refusal(NO_NEWS)
  const { page, items } = paged(chosen, params)
  return { page, news: items.map((one) => articleRecord(world, one)) }
}

function newsOfGolfer({ parts }: Ask, world: World): Answer {
  // Takes the first 20 in stored order and ignores page parameters.
  const news = world.golferNews.filter(({ golfer }) => golfer === parts.golfer).slice(0, 20)
  if (!news.length) throw new Refusal(NO_NEWS)
  return { news: news.map((one) => articleRecord(world, one)) }
}

/** Returns an article about a golfer, as it appears in lists of news and in the golfer's record. */
export function articleRecord(world: World, { golfer, date, ...article }: GolferArticle) {
  // Copies just four fields of the golfer's record. They replace the bare golfer id, which the
  // parameter list has taken out of the article.
  const { id, name, salary, status } = golferRecord(world, golfer)
  return { ...article, date: text(date), player: { id, name, salary, status } }
}

const NO_NEWS = 'No news found.'

// ---------------------------------------------------------------- the game's own news

function gameNews({ params }: Ask, world: World): Answer {
  if (!world.gameNews.length) throw new Refusal(NO_NEWS)
  const { page, items } = paged(world.gameNews, params)
  // Lists leave out the body; `article` delivers it when a single article is opened.
  return {
    page,
    news: items.map(({ body: _, date, ...record }) => ({ ...record, date: text(date) })),
  }
}

/** Returns a news article: as a record for the app, as a web page for a browser. */
function article({ path, params }: Ask, world: World): Answer {
  // Compares the whole request path, so the `url` of an article must include the part in `GAME`,
  // not just its last section.
  const found = world.gameNews.find(({ url }) => url === path)
  if (params.get('l') === 'json') {
    if (!found) throw new Refusal('Article not found.')
    return { title: found.headline, content: found.body }
  }
  if (!found) return { raw: webPage('Not found', '<p>This article is gone.</p>'), status: 404 }
  return { raw: webPage(found.headline, found.body) }
}

// ---------------------------------------------------------------- blog

const CATEGORY = '11'

function posts({ params }: Ask, world: World): Answer {
  const all = params.get('id') === CATEGORY ? world.posts : []
  // The page size comes from `count`, and `limit` is ignored even if `count` is missing: null
  // doesn't trigger the default parameter, so `paged` falls back to 20. With 45 posts, a count of
  // 10 and page 5, the reply has the last 5 posts, while `post_count` stays 45.
  const { page, items } = paged(all, params, params.get('count'))
  return {
    category: { id: CATEGORY, post_count: all.length },
    page: { current: page.current },
    posts: items.map(postRecord),
  }
}

function post({ params }: Ask, world: World): Answer {
  const found = world.posts.find(({ id }) => id === params.get('id'))
  if (!found) throw new Refusal('Post not found.')
  return { post: postRecord(found) }
}

function postRecord({ date, ...record }: Post) {
  return { ...record, date: text(date) }
}

function picture({ parts }: Ask): Answer {
  const drawing = pictures.get(parts.picture!)
  // An unknown name gives status 404 with an empty body, not a refusal.
  return drawing ? { raw: drawing, type: 'image/svg+xml' } : { raw: '', status: 404 }
}
