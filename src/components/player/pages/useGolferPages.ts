import { ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import type { Force } from '@/app/pages'
import { useSettingsService } from '@/app/settings/SettingsService'
import { lastCachedPage } from '@/components/player/golferList'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'
import { lockGolfers } from './lockGolfers'

const log = logger('GolferPages')

interface Options {
  /** Returns the text to search for in names. Without this function, all golfers are listed, highest salary first. */
  keyword?: () => string
  /** True if golfers can be picked from this list. Golfers who have started to play are then locked. */
  hasLocks?: boolean
}

/** The list that was requested last. Answers for earlier lists are ignored. */
interface Listed {
  term?: string
  loading?: Promise<void>
}

export type GolferPages = ReturnType<typeof useGolferPages>

/** Loads golfers page by page while the member scrolls. Cached pages are shown at once. */
export function useGolferPages({ keyword, hasLocks = false }: Options = {}) {
  const service = usePlayerService()
  const settings = useSettingsService()
  const golfers = ref<Player[]>([])
  const status = ref<'loading' | 'ready' | 'failed'>('ready')
  /** True if there are more pages to load. */
  const hasMore = ref(false)
  /** Goes up each time the list is loaded again from the start. */
  const version = ref(0)
  let listed: Listed = {}
  /** What the shown golfers were searched for. */
  let shownTerm: string | undefined

  const find = ({ term }: Listed, page: number, force: Force = false) =>
    term === undefined ? service.findAll(page, force) : service.findByKeyword(term, page, force)
  const lastPage = ({ term }: Listed) =>
    term === undefined ? service.getPages() : service.pagesByKeyword(term)

  /** Loads the list from the start. If it is already loading, waits for that instead of sending another request. */
  function load(force = false): Promise<void> {
    const term = keyword?.().trim()
    if (listed.loading && listed.term === term) return listed.loading
    const own: Listed = (listed = { term })
    const page = keyword || force ? 0 : service.getPageCount()
    return (own.loading = begin(own, page, force).finally(() => delete own.loading))
  }

  async function begin(own: Listed, page: number, force: boolean): Promise<void> {
    status.value = 'loading'
    try {
      const found = await find(own, page, force || 0)
      if (own !== listed) return
      golfers.value = []
      add(found, force)
      shownTerm = own.term
      version.value++
      // If the phone is offline, an empty list only means that no golfers are cached.
      status.value = found.length || settings.online ? 'ready' : 'failed'
    } catch (reason) {
      if (own !== listed) return
      log.warn('No golfers:', reason)
      if (own.term !== shownTerm) golfers.value = []
      status.value = 'failed'
    }
    hasMore.value = lastPage(own) > lastCachedPage(golfers.value)
  }

  /** Adds the next page. Returns false if there was none. Throws if it can't be loaded. */
  async function loadMore(): Promise<boolean> {
    const own = listed
    if (own.loading) await own.loading
    const page = lastCachedPage(golfers.value) + 1
    const found = await find(own, page)
    // Golfers may have moved to other pages meanwhile. Read the list from the start, and add those that are missing
    // on the screen.
    const all = found.length ? await find(own, page, 0) : []
    if (own !== listed) return false
    if (!found.length && !settings.online) throw new Error('Not connected.')
    const shown = new Set(golfers.value.map(({ id }) => String(id)))
    add(all.filter(({ id }) => !shown.has(String(id))))
    hasMore.value = found.length > 0 && lastPage(own) > page
    return found.length > 0
  }

  /** Adds copies of the golfers, because locks apply only to this list. */
  function add(found: Player[], force = false): void {
    golfers.value.push(...found.map((golfer) => ({ ...golfer })))
    if (found.length && !settings.setHeadshots(undefined)) {
      settings.setHeadshots(found.some(({ photo }) => !!photo))
    }
    if (hasLocks) void lockGolfers(golfers.value, force)
  }

  // If loading failed, try again once the phone is online.
  listen('app:online', () => status.value === 'failed' && load())

  function clear(): void {
    listed = {}
    golfers.value = []
    status.value = 'ready'
    hasMore.value = false
  }

  return { golfers, status, hasMore, version, load, loadMore, clear }
}
