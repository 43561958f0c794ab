import { ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { lastHeld } from '@/components/player/golferList'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'
import { lockGolfers } from './lockGolfers'

const log = logger('GolferPages')

interface Options {
  /** Part of the name to search for. Without it all golfers are listed, highest salary first. */
  keyword?: () => string
  /** Golfers are picked here, so lock those who have started to play. */
  hasLocks?: boolean
}

/** The list on the screen. Replies for an earlier list are dropped. */
interface Listed {
  term?: string
  loading?: Promise<void>
}

export type GolferPages = ReturnType<typeof useGolferPages>

/** Golfers page by page as the member scrolls. Cached pages appear at once. */
export function useGolferPages({ keyword, hasLocks = false }: Options = {}) {
  const service = usePlayerService()
  const settings = useSettingsService()
  const golfers = ref<Player[]>([])
  const status = ref<'loading' | 'ready' | 'failed'>('ready')
  /** There are more pages to load. */
  const hasMore = ref(false)
  /** Increases whenever a list starts from the first page. */
  const version = ref(0)
  let listed: Listed = {}

  const find = ({ term }: Listed, page: number, force: boolean | 0 = false) =>
    term === undefined ? service.findAll(page, force) : service.findByKeyword(term, page, force)
  const lastPage = ({ term }: Listed) =>
    term === undefined ? service.getPages() : service.pagesByKeyword(term)

  /** Loads from the first page. A pull to refresh shares a load that is already running. */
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
      version.value++
      // When offline, an empty result only means that nothing is cached.
      status.value = found.length || settings.online ? 'ready' : 'failed'
    } catch (reason) {
      if (own !== listed) return
      log.warn('No golfers:', reason)
      status.value = 'failed'
    }
    hasMore.value = lastPage(own) > lastHeld(golfers.value)
  }

  /** Returns true when the list has grown. Throws when the next page can't be loaded. */
  async function loadMore(): Promise<boolean> {
    const own = listed
    if (own.loading) await own.loading
    const page = lastHeld(golfers.value) + 1
    const found = await find(own, page)
    // Load from the first page again, since golfers can move to other pages meanwhile.
    const all = found.length ? await find(own, page, 0) : []
    if (own !== listed) return false
    if (!found.length && !settings.online) throw new Error('Not connected.')
    const shown = new Set(golfers.value.map(({ id }) => String(id)))
    add(all.filter(({ id }) => !shown.has(String(id))))
    hasMore.value = found.length > 0 && lastPage(own) > page
    return found.length > 0
  }

  /** Copies the golfers, as their locks belong to this list alone. */
  function add(found: Player[], force = false): void {
    golfers.value.push(...found.map((golfer) => ({ ...golfer })))
    if (found.length && !settings.setHeadshots(undefined)) {
      settings.setHeadshots(found.some(({ photo }) => !!photo))
    }
    if (hasLocks) void lockGolfers(golfers.value, force)
  }

  // Retry failed loads once online.
  listen('app:online', () => status.value === 'failed' && load())

  function clear(): void {
    listed = {}
    golfers.value = []
    status.value = 'ready'
    hasMore.value = false
  }

  return { golfers, status, hasMore, version, load, loadMore, clear }
}
