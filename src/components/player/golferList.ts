import { count, sameId } from '@/app/readers'
import type { Player } from './playerRecord'

/** Golfers of one page. */
export const PAGE = 40

/** Does the list hold all pages before this one? */
export const reaches = (golfers: Player[], page: number): boolean => golfers.length >= page * PAGE

/** Number of the page with the last golfer; -1 when there are none. */
export const lastHeld = (golfers: Player[]): number => Math.floor((golfers.length - 1) / PAGE)

/** Number of the last page that there is. The server tells, unless more golfers have come. */
export const lastPage = (golfers: Player[], told: unknown): number =>
  Math.max(count(told) || -1, lastHeld(golfers))

/** The list with one more page. What was loaded before from that page on gives way: its order may be old. */
export function withPage(golfers: Player[], page: Player[]): Player[] {
  const known = golfers.findIndex(({ id }) => sameId(id, page[0]?.id))
  return [...(known < 0 ? golfers : golfers.slice(0, known)), ...page]
}
