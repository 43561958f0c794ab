import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { joinPage, PAGE_SIZE, type Pages } from '@/app/pages'
import { count, isRecord, list } from '@/app/readers'
import { exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { NewsArticle } from '@/components/player/newsArticle'
import { readPost } from './readPost'

/** The blog's category for this game. */
const CATEGORY = 11
/** Leave out older posts. */
const OLDEST = 365 * DAY

/**
 * Requests blog posts. Resolves with a function that adds them to a list, or `undefined` if the server sent another
 * page.
 */
export async function fetchPosts(
  page: number,
  force: boolean,
): Promise<((held: Pages<NewsArticle>) => Pages<NewsArticle>) | undefined> {
  const url = `${useSettingsService().blogUrl}/get_category_posts/`
  const data = { id: CATEGORY, page: page + 1, count: PAGE_SIZE, ...(force && { _: Date.now() }) }
  const reply = await exchange({ url, data, emptyIf: ['no news'], isPublic: true })
  const { current = page + 1 } = isRecord(reply.page) ? reply.page : {}
  if (count(current) !== page + 1) return undefined

  const posts = list(reply.posts).flatMap((post) => readPost(post, url) ?? [])
  const { diff } = useDateService()
  const recent = posts.filter(({ id, date }) => id && (!date || diff(date) >= -OLDEST))
  const all = isRecord(reply.category) ? count(reply.category.post_count) : 0
  return joinPage(page, recent, all - (posts.length - recent.length))
}
