import { count, isRecord, list, records } from '@/app/readers'
import { readArticles, type NewsArticle } from './newsArticle'
import { readPlayer, type Player } from './playerRecord'
import { readPeriodStats, type PeriodStats } from './readPeriodStats'
import { readTournament, type ScheduleEvent } from './scheduleEvent'

/** Everything that the server sends about one golfer. */
export interface PlayerBio {
  player: Player
  news: NewsArticle[]
  /** The golfer's results. The newest period comes first. */
  stats: PeriodStats[]
  /**
   * The golfer's next tournaments. The current one comes first. The status "bye" means a week without a tournament.
   */
  schedule: { event: ScheduleEvent[] }
  ratio?: ValueRating
  [part: string]: unknown
}

/** Compares a golfer's points in the last period with their salary. */
export interface ValueRating {
  /** "cold", "lukewarm", "warm", "hot" or "fire". Empty if there is no rating. */
  status?: string
  /** The week or playoff round that is rated. */
  week?: number | string
  /** The golfer's points in the rated period. */
  lastweek?: number | string
  /** The golfer with most points in the rated period. */
  leader?: Pick<Player, 'id' | 'name' | 'total' | 'salary'>
  /** The points of an average golfer in the rated period. */
  average?: number | string
  [field: string]: unknown
}

/** Returns `undefined` if the reply has no golfer. */
export function readBio(reply: Record<string, unknown>): PlayerBio | undefined {
  const { player, news, stats, schedule } = reply
  if (!isRecord(player)) return undefined
  const events = isRecord(schedule) ? list<unknown>(schedule.event) : []
  return {
    ...reply,
    player: readPlayer(player),
    news: readArticles(news),
    stats: records(stats)
      .map(readPeriodStats)
      .sort((a, b) => count(b.id) - count(a.id)),
    schedule: { event: events.filter(isRecord).map(readTournament) },
  }
}
