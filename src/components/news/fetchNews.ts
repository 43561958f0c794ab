import { logger } from '@/app/logger'
import { join, PAGE, type Pages } from '@/app/pages'
import { count, isRecord } from '@/app/readers'
import { exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { gamePath } from '@/components/game/gamePath'
import { useGameService } from '@/components/game/GameService'
import { readArticles, type NewsArticle } from '@/components/player/newsArticle'

const log = logger('News')

interface Question {
  /** Behind the contest's own path. */
  path: string
  /** From 0; a golfer's news has no pages. */
  page?: number
  data?: Record<string, unknown>
  force: boolean
}

/** Asks the game for news. What it gives puts them into a list; nothing when another page came. */
export async function fetchNews(
  question: Question,
): Promise<((held: Pages<NewsArticle>) => Pages<NewsArticle>) | undefined> {
  const { path, page, data, force } = question
  const asked = (page ?? 0) + 1
  const reply = await exchange({
    url: `${useSettingsService().apiUrl}${await gamePath()}${path}`,
    data: {
      game: useGameService().getDetails().id,
      page: page === undefined ? undefined : asked,
      limit: PAGE,
      ...data,
      ...(force && { _: Date.now() }),
    },
    nothing: ['no news'],
    missing: 'No news articles provided.',
    open: true,
  })
  const { current = asked, total } = isRecord(reply.page) ? reply.page : {}
  if (count(current) !== asked) {
    log.info(`Wrong page returned. Expected #${asked}, but got #${current}.`)
    return undefined
  }
  const articles = readArticles(reply.news)
  const isLast = count(total) === asked
  return join(asked - 1, articles, isLast ? (asked - 1) * PAGE + articles.length : count(total) * PAGE)
}
