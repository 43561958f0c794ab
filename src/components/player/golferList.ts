import { count, sameId } from '@/app/readers'
import type { Player } from './playerRecord'

/** Golfers per page. */
export const PAGE_SIZE = 40

/** True if the list has all pages before this one. */
export const hasPagesBefore = (golfers: Player[], page: number): boolean => golfers.length >= page * PAGE_SIZE

/** Index of the last page in the list, from 0; -1 if the list is empty. */
export const lastCachedPage = (golfers: Player[]): number => Math.floor((golfers.length - 1) / PAGE_SIZE)

/**
 * Index of the last page on the server. `reported` is the server's own figure. It may be too low if golfers were added
 * meanwhile.
 */
export const lastPage = (golfers: Player[], reported: unknown): number =>
  Math.max(count(reported) || -1, lastCachedPage(golfers))

/** Adds a page to the list. Later pages are removed, because their order may be out of date. */
export function withPage(golfers: Player[], page: Player[]): Player[] {
  const known = golfers.findIndex(({ id }) => sameId(id, page[0]?.id))
  return [...(known < 0 ? golfers : golfers.slice(0, known)), ...page]
}
