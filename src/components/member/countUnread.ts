import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { sameId } from '@/app/readers'

/** Older articles don't count as unread. */
const LONGEST = 90 * DAY

/** Counts the articles that are newer than the last one the member has read. `articles` is sorted newest first. */
export function countUnread(articles: { id?: unknown; date?: string }[], lastRead: unknown): number {
  const { diff } = useDateService()
  const known = articles.findIndex(
    ({ id, date }) => sameId(id, lastRead) || (!!date && Math.abs(diff(date)) >= LONGEST),
  )
  return known < 0 ? articles.length : known
}
