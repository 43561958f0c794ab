import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { PAGE } from '@/app/pages'
import { sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePagedRows } from '@/app/usePagedRows'
import { useGameService } from '@/components/game/GameService'
import { useMember } from '@/components/member/useMember'
import type { NewsArticle } from '@/components/player/newsArticle'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useGameNewsService } from './GameNewsService'
import { usePlayerNewsService } from './PlayerNewsService'

const log = logger('News')

const kinds = {
  players: { lastRead: 'player-news', event: 'news:player', service: usePlayerNewsService },
  game: { lastRead: 'game-news', event: 'news:game', service: useGameNewsService },
} as const

/** A news list that loads older articles at the end and new ones at the top. */
export function NewsListCtrl(kind: keyof typeof kinds, view: () => { location: string; title: string }) {
  const { lastRead, event } = kinds[kind]
  const service = kinds[kind].service()
  const { unread, nextNewsCheck } = useMember()

  const {
    page,
    rows: articles,
    status,
    load: loadRows,
    hasMore,
    loadMore,
  } = usePagedRows<NewsArticle>({
    read: service.getArticles,
    getTotal: service.getTotal,
    kept: service.getKept(),
  })
  let isInView = false

  /** Articles that are on the screen don't count as unread. */
  function markRead(): void {
    const id = articles.value[0]?.id
    if (!id || !isInView) return
    useSettingsService().set(lastRead, id)
    unread[kind] = 0
  }

  async function load(force = false): Promise<void> {
    if (await loadRows(force)) markRead()
  }

  /** Adds new articles when the news check has found some. */
  async function takeNew(): Promise<void> {
    if (!isInView) return
    try {
      const first = await service.getArticles(0)
      const known = first.findIndex(({ id }) => sameId(id, articles.value[0]?.id))
      // The known articles don't follow the new ones directly, so some may be missing between. Load the list again.
      if (known < 0) return await load()
      articles.value = [...first.slice(0, known), ...articles.value].slice(0, (page.value + 1) * PAGE)
      markRead()
      broadcast('screen:refreshed')
    } catch (reason) {
      log.warn(`No new ${lastRead}:`, reason)
    }
  }

  listen(event, () => void takeNew())
  listen('app:online', () => void (isInView && status.value === 'failed' && load()))

  function track(): void {
    if (useGameService().getDetails().url) useAnalyticsService().trackView(view())
  }

  onScreen({
    entering() {
      isInView = true
      if (status.value !== 'ready' || unread[kind] || !articles.value.length || service.hasExpired()) {
        void load()
      }
      nextNewsCheck(true)
    },
    shown: track,
    leaving: () => (isInView = false),
  })

  async function doRefresh(): Promise<void> {
    await load(true)
    track()
  }

  return { articles, status, retry: () => load(), hasMore, loadMore, doRefresh }
}
