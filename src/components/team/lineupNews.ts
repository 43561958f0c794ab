/*
 * Loads a team's news on request; a failed request is only logged, so the articles loaded before
 * stay in place.
 */
import { computed, ref } from 'vue'
import { logger } from '@/app/logger'
import type { NewsArticle } from '@/components/news/newsArticle'
import { usePlayerNewsService } from '@/components/news/PlayerNewsService'

const log = logger('RosterCtrl')

/** News of a team's golfers. */
export function useLineupNews(teamId: string) {
  const news = ref<NewsArticle[]>([])
  // Articles whose player is missing or has an empty name are left out.
  const articles = computed(() => news.value.filter(({ player }) => player?.name))

  async function loadNews(force = false): Promise<void> {
    try {
      news.value = await usePlayerNewsService().findByTeamId(teamId, 0, force)
    } catch (reason) {
      log.info('No news of the golfers:', reason)
    }
  }

  return { articles, loadNews }
}
