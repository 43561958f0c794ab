import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService, type Store } from '@/app/stores/CacheService'
import { share } from './request'

/** Entries per page, on the server as well as on the screens. */
export const PAGE_SIZE = 20

interface Entry {
  id: number | string
}

/** The entries of a long list that have been loaded so far, newest first. */
export interface Pages<T extends Entry> {
  entries: T[]
  /** The total number of entries on the server, as far as the app knows it. */
  total: number
  /** The server has new entries, so the first page must be requested again. */
  isOutdated?: boolean
}

const nothing = () => ({ entries: [], total: 0 })

/**
 * The running load of each list. Loads of one list run one after the other. Otherwise a refresh, which keeps only the
 * first page, could be followed by page 3 without page 2.
 */
const lastLoads = new Map<string, Promise<unknown>>()

/**
 * `true` asks the server even if the cached page is fresh. `0` returns all entries from the first page to this one,
 * for a screen that shows them all.
 */
export type Force = boolean | 0

/**
 * A cached list that is loaded page by page. `fetch` requests one page and returns a function that adds it to the
 * list, or `undefined` if there was no such page.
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
    // After a refresh only the first page is cached. If the screen shows more pages, load those between, too.
    let next = Math.min(page, Math.ceil(pages.entries.length / PAGE_SIZE))
    for (; next <= page; next++) {
      const add = await fetch(next, force)
      // Stop here: the pages after a missing one would leave a gap.
      if (!add) break
      pages = add(next ? held() : nothing())
      // Don't cache an empty list: the first entry may come any minute. A later page keeps the first page's expiry
      // time.
      cache.set(store, key, pages, !pages.entries.length ? { maxAge: 0 } : next ? { maxAge: freshFor() } : {})
    }
    return pages
  }

  function isDue(page: number, force: boolean): boolean {
    const { entries, total } = held()
    const isMissing = entries.length <= page * PAGE_SIZE && entries.length < total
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
        // The previous load may already have brought this page.
        .then(() => (isDue(page, isForced) ? grow(page, isForced) : held()))
      lastLoads.set(list, load)
      return load
    })
  }

  async function read(page: number, force: Force): Promise<T[]> {
    const cut = ({ entries }: Pages<T>) =>
      entries.slice(force === 0 ? 0 : page * PAGE_SIZE, (page + 1) * PAGE_SIZE)
    try {
      return cut(await reach(page, force === true))
    } catch (reason) {
      const kept = held()
      if (kept.entries.length > page * PAGE_SIZE) return cut(kept)
      throw reason
    }
  }

  const lastPage = (count: number) => Math.max(0, Math.ceil(count / PAGE_SIZE) - 1)

  return {
    held,
    hasExpired,
    reach,
    read,
    /** The next request for the first page will ask the server. */
    markExpired: () => cache.setExpired(store, key),
    /** Index of the last cached page, from 0. It is 0 when the list is out of date. */
    getPageCount: () => (hasExpired() ? 0 : lastPage(held().entries.length)),
    /** Index of the last page on the server; the first page is 0. */
    getTotal: () => lastPage(held().total),
  }
}

/** Adds a page from the server to the list. `total` is the server's count, if the reply has one. */
export const joinPage =
  <T extends Entry>(page: number, fetched: T[], total = 0) =>
  ({ entries }: Pages<T>): Pages<T> => {
    const places = new Map(entries.map(({ id }, place) => [String(id), place]))
    const held = fetched.map(({ id }) => places.get(String(id)))
    // New entries on the server push older ones to later pages, so this page can repeat entries that we have. Entries
    // before a repeated one are new and belong on the first page: leave them out here.
    const rest = fetched.slice(held.findLastIndex((place) => place !== undefined) + 1)
    const all = withoutRepeats([...entries, ...rest])
    return {
      entries: all,
      // The server may also count entries that it doesn't send. An empty page is the end.
      total: fetched.length ? Math.max(total, all.length) : all.length,
      isOutdated: held.some((place, index) => place !== undefined && place !== page * PAGE_SIZE + index),
    }
  }

function withoutRepeats<T extends Entry>(entries: T[]): T[] {
  const seen = new Set<string>()
  return entries.filter(({ id }) => !seen.has(String(id)) && seen.add(String(id)))
}
