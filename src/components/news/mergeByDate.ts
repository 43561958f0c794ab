import { sameId } from '@/app/readers'
import type { NewsArticle } from '@/components/player/newsArticle'

/** Merges two lists that are sorted newest first. For duplicates and equal dates, the first list wins. */
export function mergeByDate(first: NewsArticle[], second: NewsArticle[]): NewsArticle[] {
  const others = second.filter(({ id }) => !first.some((article) => sameId(article.id, id)))
  const merged: NewsArticle[] = []
  for (const article of first) {
    while (others[0]?.date && article.date && others[0].date > article.date) merged.push(others.shift()!)
    merged.push(article)
  }
  return [...merged, ...others]
}
