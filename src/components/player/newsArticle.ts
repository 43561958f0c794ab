import { count, isRecord, records } from '@/app/readers'
import { readPlayer, type Player } from './playerRecord'

/** An article about a golfer or about the game. Headline, teaser and content may contain markup. */
export interface NewsArticle {
  /** Newer articles have higher ids. */
  id: number | string
  headline?: string
  /** What the news means for the golfer's coming results. */
  teaser?: string
  /** When it was published, on the server's clock. These dates can be sorted as texts. */
  date?: string
  /** 1 for a featured article, which is shown first. */
  rank?: number
  player?: Player

  /** A short summary. Only articles about the game have this, the full text (`content`) and an address (`url`). */
  excerpt?: string
  content?: string
  url?: string
  /** True for a post in the game's blog. */
  isBlog?: boolean
  [field: string]: unknown
}

export const readArticles = (news: unknown): NewsArticle[] =>
  records(news)
    .filter(({ id }) => id !== undefined && id !== null)
    .map(({ rank, player, headline, ...article }) => ({
      ...(article as { id: number }),
      headline: cleanHeadline(headline),
      ...(count(rank) > 0 && { rank: count(rank) }),
      ...(isRecord(player) && { player: readPlayer(player) }),
    }))

// Keep "&amp;" below the dashes and quotes. Otherwise the text "&amp;ndash;" would turn into a dash.
const signs: [RegExp, string][] = [
  [/&#8211;|&ndash;|&mdash;/g, '-'],
  [/&#8217;|’/g, "'"],
  [/&#822[01];/g, '"'],
  [/&amp;/g, '&'],
  [/&nbsp;|\u00a0/g, ' '],
]

/** Replaces curly quotes, long dashes and similar characters, because some screens can't show them in headlines. */
export const cleanHeadline = (headline: unknown): string =>
  signs.reduce((text, [entity, sign]) => text.replace(entity, sign), String(headline ?? '').trim())
