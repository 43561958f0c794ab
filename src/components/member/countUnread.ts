import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { sameId } from '@/app/readers'

/** Older news is nobody's news. */
const LONGEST = 90 * DAY

/** How many articles, newest first, came after the one that was read last. */
export function countUnread(articles: { id?: unknown; date?: string }[], lastRead: unknown): number {
  const { diff } = useDateService()
  const known = articles.findIndex(
    ({ id, date }) => sameId(id, lastRead) || (!!date && Math.abs(diff(date)) >= LONGEST),
  )
  return known < 0 ? articles.length : known
}
