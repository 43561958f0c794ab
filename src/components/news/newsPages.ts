import { sameId } from '@/app/readers'
import { share } from '@/app/request'
import type { NewsArticle } from '@/components/player/newsArticle'
import { useCacheService, type Store } from '@/components/settings/CacheService'
import { useSettingsService } from '@/components/settings/SettingsService'

/** Articles on a page, the servers' and the screens'. */
export const PAGE = 20

/** A list of news, newest first, as far as it has been read. */
export interface Pages {
  articles: NewsArticle[]
  /** How many there are in all, as far as that is known. */
  total: number
  /** Its first page has to be asked for anew. */
  isOutdated?: boolean
}

const NOTHING: Pages = { articles: [], total: 0 }

/**
 * True asks the server whatever is kept. The number 0 gives all articles up to the end of the page: a screen
 * gets back every page that it has shown.
 */
export type Force = boolean | 0

/**
 * A kept list that is read page by page. `fetch` makes it longer by one page; nothing came where it gives
 * nothing.
 */
export function createPages(
  store: Store | undefined,
  key: string,
  fetch: (page: number, force: boolean) => Promise<((held: Pages) => Pages) | undefined>,
) {
  const cache = useCacheService()
  const held = () => cache.get(store, key, NOTHING)
  const hasExpired = () => cache.isExpired(store, key) || !!held().isOutdated

  async function grow(page: number, force: boolean): Promise<Pages> {
    let pages = held()
    // After a refresh the first page alone is kept, while a screen may show more: no gap may open.
    let next = Math.min(page, Math.ceil(pages.articles.length / PAGE))
    for (; next <= page; next++) {
      const add = await fetch(next, force)
      // What follows a missing page would leave a gap.
      if (!add) break
      pages = add(next ? held() : NOTHING)
      // Where there was nothing, there may be something any minute.
      cache.set(store, key, pages, pages.articles.length ? {} : { maxAge: 0 })
    }
    return pages
  }

  /** The list with this page, unless it ends before. */
  async function reach(page: number, force: boolean): Promise<Pages> {
    const { articles, total, isOutdated } = held()
    const isForced = force || (page === 0 && !!isOutdated)
    const isMissing = articles.length <= page * PAGE && articles.length < total
    const isDue = useSettingsService().online && (isMissing || cache.isExpired(store, key))
    if (!isForced && !isDue) return held()
    return page ? grow(page, isForced) : share(`news|${key}`, () => grow(0, isForced))
  }

  async function read(page: number, force: Force): Promise<NewsArticle[]> {
    const cut = ({ articles }: Pages) => articles.slice(force === 0 ? 0 : page * PAGE, (page + 1) * PAGE)
    try {
      return cut(await reach(page, force === true))
    } catch (reason) {
      const kept = cut(held())
      if (kept.length) return kept
      throw reason
    }
  }

  const lastPage = (count: number) => Math.max(0, Math.ceil(count / PAGE) - 1)

  return {
    held,
    hasExpired,
    reach,
    read,
    /** Number of the last page that is kept, from 0. */
    getPageCount: () => (hasExpired() ? 0 : lastPage(held().articles.length)),
    /** Number of the last page there is. */
    getTotal: () => lastPage(held().total),
  }
}

/** A list with one more page of a server's, which may tell how many articles there are. */
export const join =
  (page: number, fetched: NewsArticle[], total = 0) =>
  ({ articles }: Pages): Pages => {
    const places = new Map(articles.map(({ id }, place) => [String(id), place]))
    const held = fetched.map(({ id }) => places.get(String(id)))
    // Newer articles have pushed those held down the server's pages. What stands before one of these is newer
    // than the end of the list: it comes with the first page.
    const news = fetched.slice(held.findLastIndex((place) => place !== undefined) + 1)
    const all = withoutRepeats([...articles, ...news])
    return {
      articles: all,
      total: Math.max(total, all.length),
      isOutdated: held.some((place, index) => place !== undefined && place !== page * PAGE + index),
    }
  }

function withoutRepeats(articles: NewsArticle[]): NewsArticle[] {
  const seen = new Set<string>()
  return articles.filter(({ id }) => !seen.has(String(id)) && seen.add(String(id)))
}

/** Two lists, newest first, as one. Where both tell the same, or at the same time, the first counts. */
export function mergeByDate(first: NewsArticle[], second: NewsArticle[]): NewsArticle[] {
  const others = second.filter(({ id }) => !first.some((article) => sameId(article.id, id)))
  const merged: NewsArticle[] = []
  for (const article of first) {
    while (others[0]?.date && article.date && others[0].date > article.date) merged.push(others.shift()!)
    merged.push(article)
  }
  return [...merged, ...others]
}
