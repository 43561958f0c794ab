import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService, type Store } from '@/app/stores/CacheService'
import { share } from './request'

/** Entries on a page, the servers' and the screens'. */
export const PAGE = 20

interface Entry {
  id: number | string
}

/** A long list, newest first, as far as it has been read. */
export interface Pages<T extends Entry> {
  entries: T[]
  /** How many there are in all, as far as that is known. */
  total: number
  /** Its first page has to be asked for anew. */
  isOutdated?: boolean
}

const nothing = () => ({ entries: [], total: 0 })

/**
 * True asks the server whatever is kept. The number 0 gives all entries up to the end of the page: a screen
 * gets back every page that it has shown.
 */
export type Force = boolean | 0

/**
 * A kept list that is read page by page. `fetch` makes it longer by one page; nothing came where it gives
 * nothing.
 */
export function createPages<T extends Entry>(
  store: Store | undefined,
  key: string,
  fetch: (page: number, force: boolean) => Promise<((held: Pages<T>) => Pages<T>) | undefined>,
) {
  const cache = useCacheService()
  const held = () => cache.get<Pages<T>>(store, key, nothing())
  const hasExpired = () => cache.isExpired(store, key) || !!held().isOutdated

  async function grow(page: number, force: boolean): Promise<Pages<T>> {
    let pages = held()
    // After a refresh the first page alone is kept, while a screen may show more: no gap may open.
    let next = Math.min(page, Math.ceil(pages.entries.length / PAGE))
    for (; next <= page; next++) {
      const add = await fetch(next, force)
      // What follows a missing page would leave a gap.
      if (!add) break
      pages = add(next ? held() : nothing())
      // Where there was nothing, there may be something any minute.
      cache.set(store, key, pages, pages.entries.length ? {} : { maxAge: 0 })
    }
    return pages
  }

  /** The list with this page, unless it ends before. */
  async function reach(page: number, force: boolean): Promise<Pages<T>> {
    const { entries, total, isOutdated } = held()
    const isForced = force || (page === 0 && !!isOutdated)
    const isMissing = entries.length <= page * PAGE && entries.length < total
    const isDue = useSettingsService().online && (isMissing || cache.isExpired(store, key))
    if (!isForced && !isDue) return held()
    return page ? grow(page, isForced) : share(`pages|${store?.name}${key}`, () => grow(0, isForced))
  }

  async function read(page: number, force: Force): Promise<T[]> {
    const cut = ({ entries }: Pages<T>) => entries.slice(force === 0 ? 0 : page * PAGE, (page + 1) * PAGE)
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
    /** The next first page comes from the server. */
    markExpired: () => cache.setExpired(store, key),
    /** Number of the last page that is kept, from 0. */
    getPageCount: () => (hasExpired() ? 0 : lastPage(held().entries.length)),
    /** Number of the last page there is. */
    getTotal: () => lastPage(held().total),
  }
}

/** The list with one more page of a server's, which may tell how many there are in all. */
export const join =
  <T extends Entry>(page: number, fetched: T[], total = 0) =>
  ({ entries }: Pages<T>): Pages<T> => {
    const places = new Map(entries.map(({ id }, place) => [String(id), place]))
    const held = fetched.map(({ id }) => places.get(String(id)))
    // Newer entries have pushed those held down the server's pages. What stands before one of these is newer
    // than the end of the list: it comes with the first page.
    const news = fetched.slice(held.findLastIndex((place) => place !== undefined) + 1)
    const all = withoutRepeats([...entries, ...news])
    return {
      entries: all,
      total: Math.max(total, all.length),
      isOutdated: held.some((place, index) => place !== undefined && place !== page * PAGE + index),
    }
  }

function withoutRepeats<T extends Entry>(entries: T[]): T[] {
  const seen = new Set<string>()
  return entries.filter(({ id }) => !seen.has(String(id)) && seen.add(String(id)))
}
