import { count, isRecord, list } from '@/app/readers'
import { readPlayer, type Player } from './playerRecord'

/** News of a golfer or of the game. Headline, teaser and content may contain markup. */
export interface NewsArticle {
  /** Newer articles have higher ids. */
  id: number | string
  headline?: string
  /** What the news means for the golfer. */
  teaser?: string
  /** A server date. As texts, these sort by time. */
  date?: string
  /** 1 for a featured article. */
  rank?: number
  player?: Player

  /** Only in articles of the game: a plain summary, the text, and the address of the full text. */
  excerpt?: string
  content?: string
  url?: string
  /** This is a post of the game's blog. */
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

// The order matters: an escaped entity must stay escaped.
const signs: [RegExp, string][] = [
  [/&#8211;|&ndash;|&mdash;/g, '-'],
  [/&#8217;|’/g, "'"],
  [/&#822[01];/g, '"'],
  [/&amp;/g, '&'],
  [/&nbsp;|\u00a0/g, ' '],
]

/** Replaces typographic characters, as some screens can't show them in headlines. */
export const cleanHeadline = (headline: unknown): string =>
  signs.reduce((text, [entity, sign]) => text.replace(entity, sign), String(headline ?? '').trim())
