import { ref } from 'vue'
import { MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { sameId } from '@/app/readers'
import { usePlayerScheduleService } from '@/components/player/PlayerScheduleService'
import { isAtRest, type ScheduleEvent } from '@/components/player/scheduleEvent'
import { isBreak, isUnderWay } from './liveTournaments'

/** ms before a schedule that failed to load is requested again. */
const RETRY = 5 * MINUTE

/** ms after its tee time by which a tournament must be in the live feed. Otherwise the schedule has changed. */
const LATE = 10 * MINUTE

type Until = (date?: string) => number

/** The tournaments of the period on the screen, kept up to date by the live feeds. */
export function useWeekSchedule() {
  const service = usePlayerScheduleService()
  const until: Until = (date) => useDateService().diff(date)
  const games = ref<ScheduleEvent[]>([])
  let loadedWeek: number | undefined
  let loadedAt = -Infinity
  /** A live feed has contradicted the schedule. */
  let isOutdated = false
  let failure: { at: number; reason: unknown } | undefined

  /** Loads the schedule of a period, unless the one that is loaded still holds. */
  async function load(week: number, force = false): Promise<true> {
    const renew = force || (isOutdated && Date.now() - loadedAt >= LATE)
    if (!renew && loadedWeek === week && !service.hasExpired(week)) return true
    if (!force && failure && Date.now() - failure.at < RETRY) throw failure.reason
    const events = await find(week, renew)
    const live = loadedWeek === week ? games.value.filter(({ isLive }) => isLive) : []
    const liveState = (event: ScheduleEvent) => live.find(({ id }) => sameId(id, event.id))
    games.value = currentTournaments(
      events.map((event) => ({ ...event, ...liveState(event) })),
      until,
    )
    loadedWeek = week
    loadedAt = Date.now()
    isOutdated = false
    return true
  }

  async function find(week: number, renew: boolean): Promise<ScheduleEvent[]> {
    try {
      const events = await service.findByWeek(week, renew)
      failure = undefined
      return events
    } catch (reason) {
      failure = { at: Date.now(), reason }
      throw reason
    }
  }

  function follow(feed: ScheduleEvent[]): void {
    isOutdated ||= !followSchedule(games.value, feed, until)
  }

  /** Date of the next tee time; undefined when the schedule has none. */
  function nextTee(): string | undefined {
    const coming = games.value.filter(({ start, status }) => start && status === 'Not Started')
    return coming.sort((a, b) => until(a.start) - until(b.start))[0]?.start
  }

  /** According to the latest feed, a tournament is being played. */
  const isPlayed = () => games.value.some(({ status }) => isUnderWay(status))

  return { games, load, follow, nextTee, isPlayed }
}

/** The tournaments being played; if there are none, those nearest to now. */
export function currentTournaments(events: ScheduleEvent[], until: Until): ScheduleEvent[] {
  let kept: ScheduleEvent[] = []
  for (const event of events) {
    const [first] = kept
    const isPast = first && !first.isLive && first.status !== 'Not Started'
    const isNearer = isPast && Math.abs(until(event.start)) < Math.abs(until(first.start))
    if (event.isLive || isNearer) kept = []
    kept.push(event)
  }
  return kept
}

/**
 * Copies the state of the tournaments from a live feed into the schedule. Returns false when the schedule must be
 * loaded again: the feed has a tournament that it lacks, or lacks one that should be in play.
 */
export function followSchedule(games: ScheduleEvent[], feed: ScheduleEvent[], until: Until): boolean {
  let isRight = feed.every(({ id }) => games.some((game) => sameId(game.id, id)))
  for (const game of games) {
    const status = feed.find(({ id }) => sameId(id, game.id))?.status
    const isMissing = !status && (game.isLive || until(game.start) < -LATE) && !isBreak(game.status)
    if (status) game.status = status
    game.isLive = !!status && !isAtRest(status)
    if (isMissing) isRight = false
  }
  return isRight
}
