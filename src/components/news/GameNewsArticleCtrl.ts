/*
 * Loads one article by the id in the route and keeps a status for the screen. Entering the screen,
 * a retry and a refresh all end in load(), which shows what is already known and then adds the
 * details. Failures replace the screen only while no article has been shown.
 */
import { computed, ref, shallowRef } from 'vue'
import { logger } from '@/app/logger'
import { lookAgain } from '@/app/lookAgain'
import { onScreen, useInView } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { toPlaintext } from '@/components/markup/toPlaintext'
import type { NewsArticle } from '@/components/player/newsArticle'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { articleText } from './articleText'
import { useGameNewsService } from './GameNewsService'

const log = logger('News')

/** A news article or blog post. Shows what the list knows until the text has loaded. */
export function GameNewsArticleCtrl() {
  const id = usePlace().params.newsId!
  const news = useGameNewsService()

  const article = shallowRef<NewsArticle | undefined>(news.findById(id) ?? undefined)
  const status = ref<'loading' | 'ready' | 'missing' | 'failed'>('loading')
  /** Why the text couldn't be loaded. */
  const trouble = ref('')
  const isInView = useInView()

  async function load(force = false): Promise<void> {
    try {
      // The list's copy comes first, then the one held here; a search is made only if both lack
      // the article.
      const found = news.findById(id) ?? article.value ?? (await news.findAnew(id))
      article.value = found
      if (found && (force || !found.content)) {
        // Details are laid over the known fields, so a field they don't contain, such as the
        // headline, survives.
        article.value = { ...found, ...(await news.getDetails(found, force)) }
      }
      status.value = found ? 'ready' : 'missing'
      track()
    } catch (reason) {
      log.warn('No article:', reason)
      const { message } = reason as Error
      // A loaded article stays readable when a refresh fails; the member only gets a passing
      // message.
      if (status.value === 'ready') return $flash.untilOnline(message)
      trouble.value = message
      status.value = 'failed'
    }
  }

  function start(): Promise<void> {
    if (status.value !== 'ready') status.value = 'loading'
    return load()
  }

  function track(): void {
    const { url: path } = useGameService().getDetails()
    if (!path || !isInView()) return
    // The article's own url wins. Otherwise the address is built from the game's, ending in the id
    // or, with no article, in "notfound".
    const { url = `${path}/news/${article.value ? id : 'notfound'}`, headline } = article.value ?? {}
    useAnalyticsService().trackView({ location: url, title: headline && toPlaintext(headline) })
  }

  onScreen({ entering: () => void start() })
  lookAgain(() => status.value === 'failed', load)

  return {
    article,
    text: computed(() => articleText(article.value?.content)),
    status,
    trouble,
    retry: start,
    // Only an article with a url has its details fetched again; for others, load() requests them
    // just if the content is empty.
    doRefresh: () => load(!!article.value?.url),
  }
}
