import { computed, ref, shallowRef } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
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

  /** Also finds an article that the cached list lacks, for example one from a push message. */
  async function find(): Promise<NewsArticle | undefined> {
    const held = news.findById(id) ?? article.value
    if (held) return held
    await news.getArticles(0, true).catch((reason) => log.warn('No game news:', reason))
    return news.findById(id) ?? undefined
  }

  async function load(force = false): Promise<void> {
    const hadText = status.value === 'ready'
    if (!hadText) status.value = 'loading'
    try {
      const found = await find()
      article.value = found
      if (found && (force || !found.content)) {
        article.value = { ...found, ...(await news.getDetails(found, force)) }
      }
      status.value = found ? 'ready' : 'missing'
      track()
    } catch (reason) {
      log.warn('No article:', reason)
      const { message } = reason as Error
      if (hadText) return $flash.untilOnline(message)
      trouble.value = message
      status.value = 'failed'
    }
  }

  function track(): void {
    const { url: path } = useGameService().getDetails()
    if (!path || !isInView()) return
    const { url = `${path}/news/${article.value ? id : 'notfound'}`, headline } = article.value ?? {}
    useAnalyticsService().trackView({ location: url, title: headline && toPlaintext(headline) })
  }

  onScreen({ entering: () => void load() })
  listen('app:online', () => void (isInView() && status.value === 'failed' && load()))

  return {
    article,
    text: computed(() => articleText(article.value?.content)),
    status,
    trouble,
    retry: () => load(),
    doRefresh: async () => {
      if (article.value?.url) await load(true)
    },
  }
}
