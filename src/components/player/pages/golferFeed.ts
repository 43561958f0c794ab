import type { Marked } from '@/app/markChanged'
import { figure, sameId } from '@/app/readers'
import type { LiveGolfer } from '@/components/player/PlayerService'
import type { PeriodStats } from '@/components/player/readPeriodStats'
import { hasEnded, isAtRest, isSameTournament, type ScheduleEvent } from '@/components/player/scheduleEvent'
import type { ShownGolfer } from './useGolfer'

type Until = (date?: string) => number

interface Followed {
  /** Records that have changed. */
  changed: Set<Marked>
  /** The tournament has gone on, or ended. */
  isTurned: boolean
}

interface Moment {
  /** The period that the feed is about, and its playoff round. */
  period: number
  playoffs: number
  /** The period ends today: a tournament that has gone from the feed is over. */
  isLastDay: boolean
  until: Until
}

/** Not a week off, and not called off. */
const isHeld = ({ status }: ScheduleEvent) => status !== 'bye' && status !== 'Cancelled'

export const hasStarted = (event: ScheduleEvent, until: Until): boolean =>
  isHeld(event) && (hasEnded(event.status) || (!!event.start && until(event.start) <= 0))

/** Writes what is live of a golfer into the records on his page. */
export function followGolfer(
  { stats, schedule }: Pick<ShownGolfer, 'stats' | 'schedule'>,
  feed: LiveGolfer,
  { period, playoffs, isLastDay, until }: Moment,
): Followed {
  const changed = new Set<Marked>()
  const isTurned = updateSchedule(schedule, feed.event, isLastDay, changed)
  const own = schedule.findLast((event) => hasStarted(event, until))
  const points = figure(feed.player?.total)
  let entry = stats.find(({ id }) => sameId(id, period))
  if (!entry && (own || points !== undefined)) {
    stats.unshift({ id: period, playoffs })
    entry = stats[0]!
    changed.add(entry)
  }
  for (const other of stats) if (other !== entry) other.isLive = false
  if (entry) followPeriod(entry, feed, own, points, changed)
  return { changed, isTurned }
}

function followPeriod(
  entry: PeriodStats,
  { player, event }: LiveGolfer,
  own: ScheduleEvent | undefined,
  points: number | undefined,
  changed: Set<Marked>,
): void {
  if (points !== undefined && points !== figure(entry.total)) {
    entry.total = points
    changed.add(entry)
  }
  if (player && (player.headline || '') !== (entry.headline || '')) {
    entry.headline = player.headline
    changed.add(entry)
  }
  const played = event.length ? event : own ? [own] : []
  const known = (entry.event ?? []).filter(({ status }) => status !== 'bye' || !played.length)
  entry.event = [
    ...known.map((one) => ({ ...one, ...played.find((news) => isSameTournament(news, one)) })),
    ...played.filter((news) => !known.some((one) => isSameTournament(news, one))),
  ]
  entry.isLive = !!own && !isAtRest(own.status)
}

/** True when one of them stands otherwise than before. */
function updateSchedule(
  schedule: ScheduleEvent[],
  feed: ScheduleEvent[],
  isLastDay: boolean,
  changed: Set<Marked>,
): boolean {
  let isTurned = false
  for (const event of [...schedule]) {
    const news = feed.find((one) => isSameTournament(one, event))
    const status = news ? news.status : event.isClosing && isLastDay ? 'Finished' : undefined
    if (news?.weather) event.weather = news.weather
    // On the last day it is played to its end; on others the feed only rests between the rounds.
    if (news) event.isClosing = isLastDay
    if (!status || status === event.status) continue
    event.status = status
    changed.add(event)
    isTurned = true
  }
  return isTurned
}
