import { computed, ref } from 'vue'
import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { logger } from '@/app/logger'
import { count, sameId } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { mergeByDate } from '@/components/news/mergeByDate'
import { usePlayerNewsService } from '@/components/news/PlayerNewsService'
import type { NewsArticle } from '@/components/player/newsArticle'
import { useMember } from './useMember'

const log = logger('MyTeamsCtrl')

/** Merges new and known articles of the last seven days, newest first. */
export function mergeNews(held: NewsArticle[], fetched: NewsArticle[]): NewsArticle[] {
  const { diff } = useDateService()
  const isNews = ({ player, date }: NewsArticle) => !!player && (!date || diff(date) >= -7 * DAY)
  return mergeByDate(fetched.filter(isNews), held.filter(isNews))
}

/** News of popular golfers. */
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
      added.forEach(markRead)
    } catch (reason) {
      log.warn('Player news error:', reason)
      if (!news.value.length) status.value = 'failed'
    }
  }

  function retryNews(): Promise<void> {
    status.value = 'loading'
    return loadNews()
  }

  /** The member has seen this article on My Teams, so it and older ones no longer count as unread. */
  function markRead({ id }: NewsArticle): void {
    if (count(settings.get('player-news')) >= count(id)) return
    settings.set('player-news', id)
    if (!isNewsCheckPlanned()) void startNewsCheck(true)
  }

  const topNews = computed(() => {
    const featured = news.value.filter(({ rank }) => rank === 1)
    return featured.length ? featured : news.value.slice(0, 5)
  })

  /** The news in the side pane. The top story is left out, since it is already shown on the left. */
  const otherNews = computed(() =>
    news.value
      .filter(({ rank }, index) => index > 0 || rank !== 1 || news.value.length === 1)
      .filter(({ player }) => player?.name),
  )

  return { topNews, otherNews, newsStatus: status, loadNews, retryNews, markRead }
}
