import { count, isRecord, list } from '@/app/readers'
import { readArticles, type NewsArticle } from './newsArticle'
import { readPlayer, type Player } from './playerRecord'
import { readPeriodStats, type PeriodStats } from './readPeriodStats'
import { readTournament, type ScheduleEvent } from './scheduleEvent'

/** All that the server tells of one golfer. */
export interface PlayerBio {
  player: Player
  news: NewsArticle[]
  /** Newest period first. */
  stats: PeriodStats[]
  /** Tournaments to come, the present one first. One with the status "bye" is a week off. */
  schedule: { event: ScheduleEvent[] }
  ratio?: ValueRating
  [part: string]: unknown
}

/** What the golfer was worth in the last period that is over. */
export interface ValueRating {
  /** "cold", "lukewarm", "warm", "hot" or "fire"; empty for no rating. */
  status?: string
  /** The rated period. */
  week?: number | string
  /** The golfer's points in it. */
  lastweek?: number | string
  /** That period's best golfer. */
  leader?: Pick<Player, 'id' | 'name' | 'total' | 'salary'>
  /** Points of the average golfer. */
  average?: number | string
  [field: string]: unknown
}

/** Nothing when the reply is about no golfer. */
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
