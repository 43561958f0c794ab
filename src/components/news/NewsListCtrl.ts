import { broadcast, listen } from '@/app/events'
import { lookAgain } from '@/app/lookAgain'
import { sameId } from '@/app/readers'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePagedRows } from '@/app/usePagedRows'
import { useGameService } from '@/components/game/GameService'
import { useMember } from '@/components/member/useMember'
import type { NewsArticle } from '@/components/player/newsArticle'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useGameNewsService } from './GameNewsService'
import { usePlayerNewsService } from './PlayerNewsService'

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
  const isInView = useInView()

  /** Articles that are on the screen don't count as unread. */
  function markRead(): void {
    const id = articles.value[0]?.id
    if (!id || !isInView()) return
    useSettingsService().set(lastRead, id)
    unread[kind] = 0
  }

  async function load(force = false, isQuiet = false): Promise<void> {
    if (await loadRows(force, isQuiet)) markRead()
  }

  /** Loads the articles that the news check has found, if the list is in view. */
  async function takeNew(): Promise<void> {
    if (!isInView()) return
    const newest = articles.value[0]?.id
    await load()
    if (!sameId(newest, articles.value[0]?.id)) broadcast('screen:refreshed')
  }

  listen(event, () => void takeNew())
  lookAgain(
    () => status.value === 'failed',
    () => load(false, true),
  )

  function track(): void {
    if (useGameService().getDetails().url) useAnalyticsService().trackView(view())
  }

  onScreen({
    entering() {
      // Costs no request while the cached list is fresh. The list may have changed while the screen was out of sight.
      void load()
      nextNewsCheck(true)
    },
    shown: track,
  })

  async function doRefresh(): Promise<void> {
    await load(true)
    track()
  }

  return { articles, status, retry: () => load(), hasMore, loadMore, doRefresh }
}
