import { computed, ref, shallowRef } from 'vue'
import { logger } from './logger'
import { PAGE_SIZE, type Force } from './pages'
import { sameId } from './readers'
import { useSettingsService } from '@/app/settings/SettingsService'

const log = logger('PagedRows')

interface Source<T> {
  /** Returns the entries of a page, or with `force` 0 all entries up to it: `read` of `createPages`. */
  read(page: number, force: Force): Promise<T[]>
  getTotal(): number
  /** Cached entries, which the screen shows until the server has answered. */
  kept: T[]
}

/** The rows of a `RowList` that loads another page as the member scrolls. */
export function usePagedRows<T extends { id: number | string }>({ read, getTotal, kept }: Source<T>) {
  const page = ref(0)
  const rows = shallowRef<T[]>(kept.slice(0, PAGE_SIZE))
  const status = ref<'loading' | 'ready' | 'failed'>('loading')
  const lastPage = ref(getTotal())
  const hasMore = computed(() => rows.value.length > 0 && lastPage.value > page.value)

  /**
   * Loads the first page and adds its new entries to the rows. `force` asks the server in any case, and removes the
   * later pages from the screen. With `isQuiet`, the message about a failure stays until there is an answer. Returns
   * false if loading failed.
   */
  async function load(force = false, isQuiet = false): Promise<boolean> {
    if (status.value === 'failed' && !isQuiet) status.value = 'loading'
    try {
      const first = await read(0, force)
      if (force) page.value = 0
      const older = page.value ? rowsAfter(first) : []
      // If entries may be missing between the first page and the shown rows, load all shown pages again.
      rows.value = older
        ? [...first, ...older].slice(0, (page.value + 1) * PAGE_SIZE)
        : await read(page.value, 0)
      lastPage.value = getTotal()
      // Offline, an empty list only means that no entries are cached.
      if (!rows.value.length && !useSettingsService().online) throw new Error('Not connected.')
      status.value = 'ready'
      return true
    } catch (reason) {
      log.warn('Not loaded:', reason)
      status.value = rows.value.length ? 'ready' : 'failed'
      return false
    }
  }

  /** The shown rows that follow the first page. `undefined` if entries may be missing between them. */
  function rowsAfter(first: T[]): T[] | undefined {
    const newEntries = first.findIndex(({ id }) => sameId(id, rows.value[0]?.id))
    const end = rows.value.findIndex(({ id }) => sameId(id, first.at(-1)?.id)) + 1
    return newEntries >= 0 && newEntries + end === first.length ? rows.value.slice(end) : undefined
  }

  /**
   * Adds the next page. If new entries have moved the older ones to later pages, it replaces all rows. Returns false at
   * the end of the list. Throws if the page can't be loaded.
   */
  async function loadMore(): Promise<boolean> {
    const shown = rows.value
    const longer = await read(page.value + 1, 0)
    lastPage.value = getTotal()
    if (longer.length <= shown.length) {
      if (hasMore.value) throw new Error('The next page is missing.')
      return false
    }
    page.value++
    const isSame = sameId(longer[shown.length - 1]?.id, shown.at(-1)?.id)
    rows.value = isSame ? [...shown, ...longer.slice(shown.length)] : longer
    return true
  }

  return { page, rows, status, load, hasMore, loadMore }
}
