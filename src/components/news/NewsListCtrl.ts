import { computed, ref, shallowRef } from 'vue'
import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { useGameService } from '@/components/game/GameService'
import { useMember } from '@/components/member/useMember'
import type { NewsArticle } from '@/components/player/newsArticle'
import { useSettingsService } from '@/components/settings/SettingsService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useGameNewsService } from './GameNewsService'
import { PAGE } from './newsPages'
import { usePlayerNewsService } from './PlayerNewsService'

const log = logger('News')

const kinds = {
  players: { lastRead: 'player-news', event: 'news:player', service: usePlayerNewsService },
  game: { lastRead: 'game-news', event: 'news:game', service: useGameNewsService },
} as const

/** A list of news that grows at both ends: older ones as the member reads on, new ones on top. */
export function NewsListCtrl(kind: keyof typeof kinds, view: () => { location: string; title: string }) {
  const { lastRead, event } = kinds[kind]
  const service = kinds[kind].service()
  const { unread, nextNewsCheck } = useMember()

  const page = ref(0)
  const articles = shallowRef<NewsArticle[]>(service.getKept().slice(0, PAGE))
  const status = ref<'loading' | 'ready' | 'failed'>('loading')
  let isInView = false

  /** What the member has before his eyes isn't counted as unread. */
  function markRead(): void {
    const id = articles.value[0]?.id
    if (!id || !isInView) return
    useSettingsService().set(lastRead, id)
    unread[kind] = 0
  }

  async function load(force = false): Promise<void> {
    if (status.value === 'failed') status.value = 'loading'
    try {
      const news = await service.getArticles(force ? 0 : page.value, force || 0)
      if (force) page.value = 0
      articles.value = news
      status.value = 'ready'
      markRead()
    } catch (reason) {
      log.warn(`No ${lastRead}:`, reason)
      status.value = articles.value.length ? 'ready' : 'failed'
    }
  }

  const hasMore = computed(() => articles.value.length > 0 && service.getTotal() > page.value)

  /** What follows the last one shown; or the whole list anew when others have come in between. */
  async function loadMore(): Promise<boolean> {
    const shown = articles.value
    const longer = await service.getArticles(page.value + 1, 0)
    if (longer.length <= shown.length) return false
    page.value++
    const isSame = sameId(longer[shown.length - 1]?.id, shown.at(-1)?.id)
    articles.value = isSame ? [...shown, ...longer.slice(shown.length)] : longer
    return true
  }

  /** The news check has found others than before. */
  async function takeNew(): Promise<void> {
    if (!isInView) return
    try {
      const first = await service.getArticles(0)
      const known = first.findIndex(({ id }) => sameId(id, articles.value[0]?.id))
      // Too many at once, or the first one was withdrawn: what is shown may lack some.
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
