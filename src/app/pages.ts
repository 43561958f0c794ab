import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService, type Store } from '@/app/stores/CacheService'
import { share } from './request'

/** Entries on a page, both on the server and on the screens. */
export const PAGE = 20

interface Entry {
  id: number | string
}

/** The part of a long list that has been read so far, newest first. */
export interface Pages<T extends Entry> {
  entries: T[]
  /** The total number of entries, as far as it is known. */
  total: number
  /** The first page must be requested again. */
  isOutdated?: boolean
}

const nothing = () => ({ entries: [], total: 0 })

/**
 * The last load of each list. Loads of one list run one after the other: a refresh keeps only the first page, so a later
 * page that arrives after it would leave a gap.
 */
const lastLoads = new Map<string, Promise<unknown>>()

/**
 * True always asks the server. 0 returns all entries up to this page, so that a screen gets back every page that it
 * has shown.
 */
export type Force = boolean | 0

/**
 * A cached list that is read page by page. `fetch` adds one page to it, and returns `undefined` when there was none.
 */
export function createPages<T extends Entry>(
  store: Store | undefined,
  key: string,
  fetch: (page: number, force: boolean) => Promise<((held: Pages<T>) => Pages<T>) | undefined>,
) {
  const cache = useCacheService()
  const held = () => cache.get<Pages<T>>(store, key, nothing())
  const hasExpired = () => cache.isExpired(store, key) || !!held().isOutdated
  /** How long the first page stays fresh, in ms. */
  function freshFor(): number | undefined {
    const expires = store?.facts(key)?.expires
    return cache.isExpired(store, key) ? 0 : expires && expires - Date.now()
  }

  async function grow(page: number, force: boolean): Promise<Pages<T>> {
    let pages = held()
    // A refresh keeps only the first page. The screen may show more, so fetch the pages between as well.
    let next = Math.min(page, Math.ceil(pages.entries.length / PAGE))
    for (; next <= page; next++) {
      const add = await fetch(next, force)
      // Stop here: the pages after a missing one would leave a gap.
      if (!add) break
      pages = add(next ? held() : nothing())
      // Don't keep an empty list: the first entry may come any minute. A later page doesn't make the first one fresh.
      cache.set(store, key, pages, !pages.entries.length ? { maxAge: 0 } : next ? { maxAge: freshFor() } : {})
    }
    return pages
  }

  function isDue(page: number, force: boolean): boolean {
    const { entries, total } = held()
    const isMissing = entries.length <= page * PAGE && entries.length < total
    return force || (useSettingsService().online && (isMissing || cache.isExpired(store, key)))
  }

  /** Returns the list up to this page, or all of it if it is shorter. */
  async function reach(page: number, force: boolean): Promise<Pages<T>> {
    const isForced = force || (page === 0 && !!held().isOutdated)
    if (!isDue(page, isForced)) return held()
    const list = `${store?.name}${key}`
    return share(`pages|${list}|${page}|${isForced}`, () => {
      const load = (lastLoads.get(list) ?? Promise.resolve())
        .catch(() => {})
        // The load before may have brought this page.
        .then(() => (isDue(page, isForced) ? grow(page, isForced) : held()))
      lastLoads.set(list, load)
      return load
    })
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
    /** Makes the next request for the first page ask the server. */
    markExpired: () => cache.setExpired(store, key),
    /** Number of the last page that is kept, from 0. */
    getPageCount: () => (hasExpired() ? 0 : lastPage(held().entries.length)),
    /** Number of the last page there is. */
    getTotal: () => lastPage(held().total),
  }
}

/** Adds one page from a server reply, which may also tell the total. */
export const join =
  <T extends Entry>(page: number, fetched: T[], total = 0) =>
  ({ entries }: Pages<T>): Pages<T> => {
    const places = new Map(entries.map(({ id }, place) => [String(id), place]))
    const held = fetched.map(({ id }) => places.get(String(id)))
    // New entries push the older ones onto later pages, so this page can repeat some that are held. Entries that
    // stand before a repeated one are new and belong to the first page: leave them out here.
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
