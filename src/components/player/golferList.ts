import { count, isRecord, list, sameId } from '@/app/readers'
import type { Reply } from '@/app/request'
import { readPlayer, type Player } from './playerRecord'

/** Golfers of one page. */
export const PAGE = 40

/** The pages of a list that were loaded so far, one after the other. */
export interface GolferList {
  players: Player[]
  /** Number of the last page that there is, from 0; -1 when there are no golfers. */
  last: number
}

export const emptyList = (): GolferList => ({ players: [], last: -1 })

/** Does the list hold all pages before this one? */
export const reaches = ({ players }: GolferList, page: number): boolean => players.length >= page * PAGE

/** Number of the page with the last golfer. */
export const lastPage = (players: Player[]): number => Math.floor((players.length - 1) / PAGE)

/** The list with one more page. What was loaded before from that page on gives way: its order may be old. */
export function withPage(held: GolferList, reply: Reply): GolferList {
  const news = list<unknown>(reply.player).filter(isRecord).map(readPlayer)
  const known = held.players.findIndex(({ id }) => sameId(id, news[0]?.id))
  const players = [...(known < 0 ? held.players : held.players.slice(0, known)), ...news]
  const total = isRecord(reply.page) ? count(reply.page.total) : 0
  return { players, last: Math.max(total || -1, lastPage(players)) }
}
