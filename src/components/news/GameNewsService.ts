import { defineStore } from 'pinia'
import { logger } from '@/app/logger'
import { originOf } from '@/app/origins'
import { createPages, PAGE_SIZE, type Force, type Pages } from '@/app/pages'
import { count, sameId } from '@/app/readers'
import { ask, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { completeLinks, parseMarkup } from '@/components/markup/markup'
import { cleanHeadline, type NewsArticle } from '@/components/player/newsArticle'
import { fetchNews } from './fetchNews'
import { fetchPosts } from './fetchPosts'
import { mergeByDate } from './mergeByDate'
import { readPost } from './readPost'

const log = logger('GameNewsService')

/** News of the game and posts of its blog in one list, newest first. */
export const useGameNewsService = defineStore('GameNewsService', () => {
  const settings = useSettingsService()
  const store = openStore('gamenews')
  const game = useGameService()
  const key = `/news/${game.getDetails().id}`

  const team = () => ({ teamid: useLoginService().getSelectedTeam()?.id })
  const articles = createPages<NewsArticle>(store, `${key}/game`, (page, force) =>
    fetchNews({ path: '/news/', page, data: team(), force }),
  )
  const posts = createPages(store, `${key}/blog`, fetchPosts)
  const news = createPages(store, `${key}/articles`, merge)

  /**
   * Loads this page of the news articles and of the blog posts, and merges them. If one of the two fails, the other
   * is shown, and the failed one is requested again when the list is next loaded from its start.
   */
  async function merge(page: number, force: boolean): Promise<() => Pages<NewsArticle>> {
    const failures: unknown[] = []
    const [ours, blog] = await Promise.all(
      [articles, posts].map((source) =>
        source.reach(page, force).catch((reason) => {
          log.warn('[NEWS] A source is missing:', reason)
          failures.push(reason)
          return source.held()
        }),
      ),
    )
    const all = mergeByDate(ours!.entries, blog!.entries)
    if (failures.length && all.length <= page * PAGE_SIZE) throw failures[0]
    const total = ours!.total + blog!.total
    return () => ({ entries: all.slice(0, (page + 1) * PAGE_SIZE), total, isOutdated: failures.length > 0 })
  }

  const findById = (id: number | string): NewsArticle | undefined =>
    news.held().entries.find((article) => sameId(article.id, id))

  /**
   * Looks on the server for an article that the cached list lacks, for example one from a push message. Rejects if it may
   * exist, but couldn't be looked up.
   */
  async function findAnew(id: number | string): Promise<NewsArticle | undefined> {
    const { isOutdated } = await news.reach(0, true)
    const found = findById(id)
    if (!found && isOutdated) throw new Error('Cannot access. Check network connection.')
    return found
  }

  /** The article's full text, and its headline if the server has a longer one. */
  async function getDetails(article?: NewsArticle | null, force = false): Promise<Partial<NewsArticle>> {
    if (!article?.id || !article.url) throw new Error('No URL provided.')
    const url = article.url.startsWith('/') ? settings.apiUrl + article.url : article.url
    const isPost = originOf(url) === originOf(settings.blogUrl)
    return ask({
      store,
      key: `/news/article/${article.id}`,
      force,
      url,
      data: isPost ? {} : { game: game.getDetails().id, ...team(), ...(force && { _: Date.now() }) },
      isPublic: true,
      read: (reply) => readDetails(reply, url),
    })
  }

  return {
    getArticles: (page: number | string = 0, force: Force = false) => news.read(count(page), force),
    /** Cached articles of any age, to show until the server has answered. */
    getKept: (): NewsArticle[] => news.held().entries,
    getPageCount: news.getPageCount,
    getTotal: news.getTotal,
    findById,
    findAnew,
    getDetails,
    /** Whether the text of this article must be requested. Without an article: whether the list must be. */
    hasExpired: (article?: Pick<NewsArticle, 'id'>): boolean =>
      article?.id ? useCacheService().isExpired(store, `/news/article/${article.id}`) : news.hasExpired(),
    clearCache: () => useCacheService().clear(store),
  }
})

const MISSING = 'Cannot locate article.'

function readDetails({ post, title, content }: Reply, url: string): Partial<NewsArticle> {
  const found = readPost(post, url)
  if (found) return found
  if (!content) throw new Error(MISSING)
  const body = parseMarkup(String(content))
  completeLinks(body, useSettingsService().baseUrl)
  return { content: body.innerHTML.trim(), ...(title ? { headline: cleanHeadline(title) } : {}) }
}
