import { count, isRecord, list } from '@/app/readers'
import { readPlayer, type Player } from '@/components/player/playerRecord'

/** News of a golfer or of the game. Headline and teaser may hold markup. */
export interface NewsArticle {
  /** A larger one is newer. */
  id: number | string
  headline?: string
  /** What the news means for the golfer. */
  teaser?: string
  /** Server date; as texts they sort by time. */
  date?: string
  /** 1 marks a featured article. */
  rank?: number
  player?: Player
  [field: string]: unknown
}

export const readArticles = (news: unknown): NewsArticle[] =>
  list<unknown>(news)
    .filter(isRecord)
    .filter(({ id }) => id !== undefined && id !== null)
    .map(({ rank, player, ...article }) => ({
      ...(article as { id: number }),
      ...(count(rank) > 0 && { rank: count(rank) }),
      ...(isRecord(player) && { player: readPlayer(player) }),
    }))
