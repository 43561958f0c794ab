import { count, isRecord, list } from '@/app/readers'
import { readPlayer, type Player } from './playerRecord'

/** News of a golfer or of the game. Headline, teaser and content may hold markup. */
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

  /** Of the game's articles: a summary in plain words, the text, and where to get it. */
  excerpt?: string
  content?: string
  url?: string
  /** A post of the game's blog. */
  isBlog?: boolean
  [field: string]: unknown
}

export const readArticles = (news: unknown): NewsArticle[] =>
  list<unknown>(news)
    .filter(isRecord)
    .filter(({ id }) => id !== undefined && id !== null)
    .map(({ rank, player, headline, ...article }) => ({
      ...(article as { id: number }),
      headline: cleanHeadline(headline),
      ...(count(rank) > 0 && { rank: count(rank) }),
      ...(isRecord(player) && { player: readPlayer(player) }),
    }))

// In this order: an escaped entity stays one.
const signs: [RegExp, string][] = [
  [/&#8211;|&ndash;|&mdash;/g, '-'],
  [/&#8217;|’/g, "'"],
  [/&#822[01];/g, '"'],
  [/&amp;/g, '&'],
  [/&nbsp;|\u00a0/g, ' '],
]

/** Editors' typography as plain signs: some screens show headlines as they stand. */
export const cleanHeadline = (headline: unknown): string =>
  signs.reduce((text, [entity, sign]) => text.replace(entity, sign), String(headline ?? '').trim())
