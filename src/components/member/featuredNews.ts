import { computed, reactive, ref } from 'vue'
import { logger } from '@/app/logger'
import { count, sameId } from '@/app/readers'
import type { NewsArticle } from '@/components/news/newsArticle'
import { usePlayerNewsService } from '@/components/news/PlayerNewsService'
import { DAY } from '@/components/settings/calendar'
import { useDateService } from '@/components/settings/DateService'
import { useSettingsService } from '@/components/settings/SettingsService'
import { useMember } from './useMember'

const log = logger('MyTeamsCtrl')

/** Puts what was fetched and what was there before into one list, newest first, of the last seven days. */
export function mergeNews(held: NewsArticle[], fetched: NewsArticle[]): NewsArticle[] {
  const { diff } = useDateService()
  const isNews = ({ player, date }: NewsArticle) => !!player && (!date || diff(date) >= -7 * DAY)
  const older = held.filter(({ id }) => !fetched.some((article) => sameId(article.id, id))).filter(isNews)
  const merged: NewsArticle[] = []
  for (const article of fetched.filter(isNews)) {
    while (older[0]?.date && article.date && older[0].date > article.date) merged.push(older.shift()!)
    merged.push(article)
  }
  return [...merged, ...older]
}

/** News of the golfers that everybody talks about. */
export function useFeaturedNews() {
  const settings = useSettingsService()
  const { isNewsCheckPlanned, startNewsCheck } = useMember()
  const news = ref(mergeNews([], usePlayerNewsService().getKept('featured')))
  const status = ref<'loading' | 'ready' | 'failed'>('loading')

  async function loadNews(force = false): Promise<void> {
    try {
      const fetched = await usePlayerNewsService().findByFeatured(0, force)
      const held = force ? [] : news.value
      const added = fetched.filter(({ id, rank }) => rank === 1 && !held.some((one) => sameId(one.id, id)))
      news.value = mergeNews(held, fetched)
      status.value = 'ready'
      markRead(Math.max(0, ...added.map(({ id }) => count(id))))
    } catch (reason) {
      log.warn('Player news error:', reason)
      if (!news.value.length) status.value = 'failed'
    }
  }

  function retryNews(): void {
    status.value = 'loading'
    void loadNews()
  }

  /** The newest article seen here isn't counted as unread. */
  function markRead(id: number): void {
    if (!id || count(settings.get('player-news')) >= id) return
    settings.set('player-news', id)
    if (!isNewsCheckPlanned()) void startNewsCheck(true)
  }

  /** For the pane beside the list, where the top story stands already. */
  const otherNews = computed(() =>
    news.value
      .filter(({ rank }, index) => index > 0 || rank !== 1 || news.value.length === 1)
      .filter(({ player }) => player?.name),
  )
  const opened = reactive(new Set<NewsArticle['id']>())
  const isOpen = ({ id }: NewsArticle) => otherNews.value.length === 1 || opened.has(id)

  function showNews({ id }: NewsArticle): void {
    if (opened.delete(id)) return
    opened.add(id)
    markRead(count(id))
  }

  return { news, newsStatus: status, loadNews, retryNews, otherNews, isOpen, showNews }
}
