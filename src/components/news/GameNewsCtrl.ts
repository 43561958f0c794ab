/*
 * Combines the shared news list with the opening of a tapped article. The list gets a function for
 * its address and title, so both come from the game details at the time of the call.
 */
import { ref } from 'vue'
import { useRouter } from 'vue-router'
import { openTapped } from '@/app/openTapped'
import { onScreen } from '@/app/screen'
import { useGameService } from '@/components/game/GameService'
import type { NewsArticle } from '@/components/player/newsArticle'
import { NewsListCtrl } from './NewsListCtrl'

/** News and blog posts of the game. */
export function GameNewsCtrl() {
  const router = useRouter()
  const list = NewsListCtrl('game', () => {
    const { url, name } = useGameService().getDetails()
    return { location: `${url}/news/`, title: `Latest News${name ? ` for ${name}` : ''}` }
  })

  /** Id of the article whose row shows a spinner until the article is open. */
  const activated = ref<NewsArticle['id'] | false>(false)
  const addressOf = ({ id }: NewsArticle) => `/member/news/game/${encodeURIComponent(id)}`

  function viewArticle(article: NewsArticle): void {
    activated.value = article.id
    // The row is marked before navigation starts, and the callback clears the mark.
    openTapped(router, addressOf(article), () => (activated.value = false))
  }

  // Clearing on both occasions keeps a spinner from surviving on a row when the member comes back.
  onScreen({ entering: () => (activated.value = false), left: () => (activated.value = false) })

  return { list, activated, addressOf, viewArticle }
}
