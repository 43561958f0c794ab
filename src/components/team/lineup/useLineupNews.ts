import { computed, ref } from 'vue'
import { logger } from '@/app/logger'
import { lookAgain } from '@/app/lookAgain'
import { isUnreachable } from '@/app/request'
import { usePlayerNewsService } from '@/components/news/PlayerNewsService'
import type { NewsArticle } from '@/components/player/newsArticle'

const log = logger('RosterCtrl')

/** News about a team's golfers. The screen shows the cached news until the server has answered. */
export function useLineupNews(teamId: string) {
  const service = usePlayerNewsService()
  const news = ref<NewsArticle[]>(service.getKept(teamId).slice(0, 20))
  const articles = computed(() => news.value.filter(({ player }) => player?.name))
  const status = ref<'loading' | 'ready'>('loading')

  /** Nobody knows whether there is any news. */
  let isUnknown = false

  async function loadNews(force = false): Promise<void> {
    try {
      news.value = await service.findByTeamId(teamId, 0, force)
      isUnknown = false
    } catch (reason) {
      log.info('No news of the golfers:', reason)
      isUnknown = isUnreachable(reason)
    }
    status.value = 'ready'
  }

  lookAgain(() => isUnknown, loadNews)

  return { articles, newsStatus: status, loadNews }
}
