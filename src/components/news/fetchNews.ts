import { logger } from '@/app/logger'
import { joinPage, PAGE_SIZE, type Pages } from '@/app/pages'
import { count, isRecord } from '@/app/readers'
import { exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { gamePath } from '@/components/game/gamePath'
import { useGameService } from '@/components/game/GameService'
import { readArticles, type NewsArticle } from '@/components/player/newsArticle'

const log = logger('News')

interface Question {
  /** The rest of the address, after `gamePath()`. */
  path: string
  /** Counts from 0. News of one golfer has no pages. */
  page?: number
  data?: Record<string, unknown>
  force: boolean
}

/**
 * Requests news. Resolves with a function that adds them to a list, or `undefined` if the server sent another page.
 */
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
      limit: PAGE_SIZE,
      ...data,
      ...(force && { _: Date.now() }),
    },
    emptyIf: ['no news'],
    isPublic: true,
  })
  const { current = asked, total } = isRecord(reply.page) ? reply.page : {}
  if (count(current) !== asked) {
    log.info(`Wrong page returned. Expected #${asked}, but got #${current}.`)
    return undefined
  }
  const articles = readArticles(reply.news)
  const isLast = count(total) === asked
  return joinPage(
    asked - 1,
    articles,
    isLast ? (asked - 1) * PAGE_SIZE + articles.length : count(total) * PAGE_SIZE,
  )
}
