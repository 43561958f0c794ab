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
  /** Letters of the name; without them all golfers are listed, dearest first. */
  keyword?: () => string
  /** Golfers are picked here: those who have begun to play are locked. */
  hasLocks?: boolean
}

/** The list on the screen. A reply for another one comes too late. */
interface Listed {
  term?: string
  loading?: Promise<void>
}

export type GolferPages = ReturnType<typeof useGolferPages>

/** Golfers page by page, as far as the member has scrolled. What was read before is there at once. */
export function useGolferPages({ keyword, hasLocks = false }: Options = {}) {
  const service = usePlayerService()
  const settings = useSettingsService()
  const golfers = ref<Player[]>([])
  const status = ref<'loading' | 'ready' | 'failed'>('ready')
  /** There are further pages. */
  const hasMore = ref(false)
  /** Counts the lists that came from the beginning. */
  const version = ref(0)
  let listed: Listed = {}

  const find = ({ term }: Listed, page: number, force: boolean | 0 = false) =>
    term === undefined ? service.findAll(page, force) : service.findByKeyword(term, page, force)
  const lastPage = ({ term }: Listed) =>
    term === undefined ? service.getPages() : service.pagesByKeyword(term)

  /** From the beginning. A pull joins the load under way. */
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
      // Without a connection the service tells what it holds: nothing isn't an answer then.
      status.value = found.length || settings.online ? 'ready' : 'failed'
    } catch (reason) {
      if (own !== listed) return
      log.warn('No golfers:', reason)
      status.value = 'failed'
    }
    hasMore.value = lastPage(own) > lastHeld(golfers.value)
  }

  /** True when the list has grown. Throws when the next page can't be had. */
  async function loadMore(): Promise<boolean> {
    const own = listed
    if (own.loading) await own.loading
    const page = lastHeld(golfers.value) + 1
    const found = await find(own, page)
    // From the beginning, too: golfers move to other pages while a member reads.
    const all = found.length ? await find(own, page, 0) : []
    if (own !== listed) return false
    if (!found.length && !settings.online) throw new Error('Not connected.')
    const shown = new Set(golfers.value.map(({ id }) => String(id)))
    add(all.filter(({ id }) => !shown.has(String(id))))
    hasMore.value = found.length > 0 && lastPage(own) > page
    return found.length > 0
  }

  /** As copies: locks belong to this list alone. */
  function add(found: Player[], force = false): void {
    golfers.value.push(...found.map((golfer) => ({ ...golfer })))
    if (found.length && !settings.setHeadshots(undefined)) {
      settings.setHeadshots(found.some(({ photo }) => !!photo))
    }
    if (hasLocks) void lockGolfers(golfers.value, force)
  }

  // What couldn't be had without a connection comes with it.
  listen('app:online', () => status.value === 'failed' && load())

  function clear(): void {
    listed = {}
    golfers.value = []
    status.value = 'ready'
    hasMore.value = false
  }

  return { golfers, status, hasMore, version, load, loadMore, clear }
}
