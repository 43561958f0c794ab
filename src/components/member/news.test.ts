import { expect, it } from 'vitest'
import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import type { NewsArticle } from '@/components/player/newsArticle'
import { countUnread } from './countUnread'
import { mergeNews } from './useFeaturedNews'

/** An article that was published this many days ago. */
function article(id: number, days?: number): NewsArticle {
  const date =
    days === undefined ? undefined : useDateService().format(new Date(Date.now() - days * DAY), 'iso')
  return { id, date, player: { id: 1, name: 'Marsh, Alden' } }
}

it.each<[string, () => NewsArticle[], () => NewsArticle[], number[]]>([
  ['first news', () => [], () => [article(3, 1), article(2, 2)], [3, 2]],
  ['newer news', () => [article(1, 3)], () => [article(3, 1), article(2, 2)], [3, 2, 1]],
  ['a late one', () => [article(3, 1), article(1, 3)], () => [article(3, 1), article(2, 2)], [3, 2, 1]],
  ['a gap', () => [article(4, 1), article(2, 3)], () => [article(3, 2)], [4, 3, 2]],
  ['old news', () => [article(3, 1), article(1, 8)], () => [article(2, 9)], [3]],
  ['no date', () => [article(1)], () => [article(2)], [2, 1]],
  ['news of nobody', () => [], () => [{ id: 2 }, article(1, 1)], [1]],
])('merges news by date: %s', (_, held, fetched, ids) => {
  expect(mergeNews(held(), fetched()).map(({ id }) => id)).toEqual(ids)
})

it.each([
  ['nothing read yet', undefined, 3],
  ['the newest read', '9', 0],
  ['the third newest read', 7, 2],
  ['the last one read has gone', 1, 3],
])('counts articles as unread up to the last one read, or up to an old one: %s', (_, lastRead, unread) => {
  const articles = [article(9, 1), article(8), article(7, 3), article(6, 91), article(5, 2)]
  expect(countUnread(articles, lastRead)).toBe(unread)
})
