import { computed, reactive, ref } from 'vue'
import { logger } from '@/app/logger'
import type { NewsArticle } from '@/components/news/newsArticle'
import { usePlayerNewsService } from '@/components/news/PlayerNewsService'

const log = logger('RosterCtrl')

/** News of a team's golfers. */
export function useLineupNews(teamId: string) {
  const news = ref<NewsArticle[]>([])
  /** Ids of the articles that the member has opened: they stay open when the list comes anew. */
  const opened = reactive(new Set<NewsArticle['id']>())

  const articles = computed(() => news.value.filter(({ player }) => player?.name))
  const isOpen = ({ id }: NewsArticle) => articles.value.length === 1 || opened.has(id)

  function toggle({ id }: NewsArticle): void {
    if (!opened.delete(id)) opened.add(id)
  }

  async function loadNews(force = false): Promise<void> {
    try {
      news.value = await usePlayerNewsService().findByTeamId(teamId, 0, force)
    } catch (reason) {
      log.info('No news of the golfers:', reason)
    }
  }

  return { articles, isOpen, toggle, loadNews }
}
