import { computed, ref, shallowRef } from 'vue'
import { logger } from './logger'
import { PAGE, type Force } from './pages'
import { sameId } from './readers'

const log = logger('PagedRows')

interface Source<T> {
  /** From `createPages`. */
  read(page: number, force: Force): Promise<T[]>
  getTotal(): number
  /** Cached entries, shown until the first answer. */
  kept: T[]
}

/** The rows of a `RowList` that loads another page as the member scrolls. */
export function usePagedRows<T extends { id: number | string }>({ read, getTotal, kept }: Source<T>) {
  const page = ref(0)
  const rows = shallowRef<T[]>(kept.slice(0, PAGE))
  const status = ref<'loading' | 'ready' | 'failed'>('loading')

  /**
   * Loads all pages that are shown. With `force` the first one comes from the server. Returns false when that failed.
   */
  async function load(force = false): Promise<boolean> {
    if (status.value === 'failed') status.value = 'loading'
    try {
      const found = await read(force ? 0 : page.value, force || 0)
      if (force) page.value = 0
      rows.value = found
      status.value = 'ready'
      return true
    } catch (reason) {
      log.warn('Not loaded:', reason)
      status.value = rows.value.length ? 'ready' : 'failed'
      return false
    }
  }

  const hasMore = computed(() => rows.value.length > 0 && getTotal() > page.value)

  /** Loads the next page, or the whole list again when new entries have moved the pages. */
  async function loadMore(): Promise<boolean> {
    const shown = rows.value
    const longer = await read(page.value + 1, 0)
    if (longer.length <= shown.length) return false
    page.value++
    const isSame = sameId(longer[shown.length - 1]?.id, shown.at(-1)?.id)
    rows.value = isSame ? [...shown, ...longer.slice(shown.length)] : longer
    return true
  }

  return { page, rows, status, load, hasMore, loadMore }
}
