import { count, isRecord, list } from '@/app/readers'
import { readArticles, type NewsArticle } from './newsArticle'
import { readPlayer, type Player } from './playerRecord'
import { readPeriodStats, type PeriodStats } from './readPeriodStats'
import { readTournament, type ScheduleEvent } from './scheduleEvent'

/** Everything that the server knows about a golfer. */
export interface PlayerBio {
  player: Player
  news: NewsArticle[]
  /** Newest period first. */
  stats: PeriodStats[]
  /** Upcoming tournaments, the current one first. The status "bye" marks a week off. */
  schedule: { event: ScheduleEvent[] }
  ratio?: ValueRating
  [part: string]: unknown
}

/** How well the golfer did for their salary in the last completed period. */
export interface ValueRating {
  /** "cold", "lukewarm", "warm", "hot" or "fire"; empty without a rating. */
  status?: string
  /** The rated period. */
  week?: number | string
  /** The golfer's points in it. */
  lastweek?: number | string
  /** The best golfer of that period. */
  leader?: Pick<Player, 'id' | 'name' | 'total' | 'salary'>
  /** Points of an average golfer. */
  average?: number | string
  [field: string]: unknown
}

/** Returns `undefined` when the reply is about no golfer. */
export function readBio(reply: Record<string, unknown>): PlayerBio | undefined {
  const { player, news, stats, schedule } = reply
  if (!isRecord(player)) return undefined
  const events = isRecord(schedule) ? list<unknown>(schedule.event) : []
  return {
    ...reply,
    player: readPlayer(player),
    news: readArticles(news),
    stats: list<unknown>(stats)
      .filter(isRecord)
      .map(readPeriodStats)
      .sort((a, b) => count(b.id) - count(a.id)),
    schedule: { event: events.filter(isRecord).map(readTournament) },
  }
}
