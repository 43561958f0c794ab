import { ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { lastHeld } from '@/components/player/golferList'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'
import { useSettingsService } from '@/components/settings/SettingsService'
import { lockGolfers } from './golferLocks'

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
  /** How the next page stands; nothing once there is none. */
  const next = ref<'waiting' | 'loading' | 'failed'>()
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
    next.value = lastPage(own) > lastHeld(golfers.value) ? 'waiting' : undefined
  }

  async function loadMore(): Promise<void> {
    if (listed.loading || !next.value || next.value === 'loading') return
    const own = listed
    const page = lastHeld(golfers.value) + 1
    next.value = 'loading'
    try {
      const found = await find(own, page)
      // From the beginning, too: golfers move to other pages while a member reads.
      const all = found.length ? await find(own, page, 0) : []
      if (own !== listed) return
      const shown = new Set(golfers.value.map(({ id }) => String(id)))
      add(all.filter(({ id }) => !shown.has(String(id))))
      if (!found.length && !settings.online) next.value = 'failed'
      else next.value = found.length && lastPage(own) > page ? 'waiting' : undefined
    } catch (reason) {
      if (own !== listed) return
      log.warn('No further golfers:', reason)
      next.value = 'failed'
    }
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
  listen('app:online', () => {
    if (status.value === 'failed') void load()
    else if (next.value === 'failed') void loadMore()
  })

  function clear(): void {
    listed = {}
    golfers.value = []
    status.value = 'ready'
    next.value = undefined
  }

  return { golfers, status, next, version, load, loadMore, clear }
}
