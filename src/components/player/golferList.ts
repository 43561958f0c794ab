import { count, sameId } from '@/app/readers'
import type { Player } from './playerRecord'

/** Golfers per page. */
export const PAGE = 40

/** Whether the list holds all pages before this one. */
export const reaches = (golfers: Player[], page: number): boolean => golfers.length >= page * PAGE

/** Number of the last page in the list; -1 when it is empty. */
export const lastHeld = (golfers: Player[]): number => Math.floor((golfers.length - 1) / PAGE)

/** Number of the last existing page: as the server told, or higher if more golfers have arrived. */
export const lastPage = (golfers: Player[], told: unknown): number =>
  Math.max(count(told) || -1, lastHeld(golfers))

/** Adds a page to the list. Later pages are removed, since their order may be outdated. */
export function withPage(golfers: Player[], page: Player[]): Player[] {
  const known = golfers.findIndex(({ id }) => sameId(id, page[0]?.id))
  return [...(known < 0 ? golfers : golfers.slice(0, known)), ...page]
}
