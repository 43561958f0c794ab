import { noteChange, type Changes } from '@/app/markChanged'
import { figure, sameId } from '@/app/readers'
import type { LiveGolfer } from '@/components/player/PlayerService'
import type { PeriodStats } from '@/components/player/readPeriodStats'
import { hasEnded, isAtRest, isSameTournament, type ScheduleEvent } from '@/components/player/scheduleEvent'
import type { ShownGolfer } from './useGolfer'

type Until = (date?: string) => number

interface Followed {
  changes: Changes
  /** True if a tournament has just started, continued or ended. */
  isTurned: boolean
}

interface Moment {
  /** The week or playoff round for which the live feed has points. */
  period: number
  playoffs: number
  /** True on the last day of the period. A tournament that disappears from the live feed on this day is over. */
  isLastDay: boolean
  until: Until
}

/** True if the tournament takes place. A "bye" means that the golfer doesn't play. */
const isHeld = ({ status }: ScheduleEvent) => status !== 'bye' && status !== 'Cancelled'

export const hasStarted = (event: ScheduleEvent, until: Until): boolean =>
  isHeld(event) && (hasEnded(event.status) || (!!event.start && until(event.start) <= 0))

/** Writes live scores into the records that the golfer's page shows. */
export function followGolfer(
  { stats, schedule }: Pick<ShownGolfer, 'stats' | 'schedule'>,
  feed: LiveGolfer,
  { period, playoffs, isLastDay, until }: Moment,
): Followed {
  const changes: Changes = new Map()
  const isTurned = updateSchedule(schedule, feed.event, isLastDay, changes)
  const own = schedule.findLast(
    (event) => hasStarted(event, until) && (!event.period || sameId(event.period, period)),
  )
  const points = figure(feed.player?.total)
  let entry = stats.find(({ id }) => sameId(id, period))
  if (!entry && (own || points !== undefined)) {
    stats.unshift({ id: period, playoffs })
    entry = stats[0]!
    changes.set(entry, 'changed')
  }
  for (const other of stats) if (other !== entry) other.isLive = false
  if (entry) followPeriod(entry, feed, own, points, changes)
  return { changes, isTurned }
}

function followPeriod(
  entry: PeriodStats,
  { player, event }: LiveGolfer,
  own: ScheduleEvent | undefined,
  points: number | undefined,
  changes: Changes,
): void {
  if (player && (player.headline || '') !== (entry.headline || '')) {
    entry.headline = player.headline
    changes.set(entry, 'changed')
  }
  if (points !== undefined && points !== figure(entry.total)) {
    noteChange(changes, entry, figure(entry.total), points)
    entry.total = points
  }
  const played = event.length ? event : own ? [own] : []
  const known = (entry.event ?? []).filter(({ status }) => status !== 'bye' || !played.length)
  entry.event = [
    ...known.map((one) => ({ ...one, ...played.find((live) => isSameTournament(live, one)) })),
    ...played.filter((live) => !known.some((one) => isSameTournament(live, one))),
  ]
  entry.isLive = !!own && !isAtRest(own.status)
}

/** Updates the state of each tournament from the live feed. Returns true if any has changed. */
function updateSchedule(
  schedule: ScheduleEvent[],
  feed: ScheduleEvent[],
  isLastDay: boolean,
  changes: Changes,
): boolean {
  let isTurned = false
  for (const event of [...schedule]) {
    const live = feed.find((one) => isSameTournament(one, event))
    const status = live ? live.status : event.isClosing && isLastDay ? 'Finished' : undefined
    if (live?.weather) event.weather = live.weather
    // On the last day of the period, a tournament that disappears from the live feed has ended. On other days it only
    // pauses until the next round.
    if (live) event.isClosing = isLastDay
    if (!status || status === event.status) continue
    event.status = status
    changes.set(event, 'changed')
    isTurned = true
  }
  return isTurned
}
