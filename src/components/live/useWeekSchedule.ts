import { ref } from 'vue'
import { MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { sameId } from '@/app/readers'
import { usePlayerScheduleService } from '@/components/player/PlayerScheduleService'
import { isAtRest, type ScheduleEvent } from '@/components/player/scheduleEvent'
import { isBreak, isUnderWay } from './liveTournaments'

/** A schedule that can't be had is asked for again after so long. */
const PAUSE = 5 * MINUTE

/** Play that is later than this has begun, or the schedule has changed. */
const LATE = 10 * MINUTE

type Until = (date?: string) => number

/** The tournaments of the period on the screen, in step with the live feeds. */
export function useWeekSchedule() {
  const service = usePlayerScheduleService()
  const until: Until = (date) => useDateService().diff(date)
  const games = ref<ScheduleEvent[]>([])
  let held: number | undefined
  let loadedAt = -Infinity
  /** The feeds know of something that the schedule doesn't tell. */
  let isOutdated = false
  let failure: { at: number; reason: unknown } | undefined

  /** Asks the server only when something new is to be expected. */
  async function load(week: number, force = false): Promise<true> {
    const renew = force || (isOutdated && Date.now() - loadedAt >= LATE)
    if (!renew && held === week && !service.hasExpired(week)) return true
    if (!force && failure && Date.now() - failure.at < PAUSE) throw failure.reason
    const events = await find(week, renew)
    const live = held === week ? games.value.filter(({ isLive }) => isLive) : []
    const stands = (event: ScheduleEvent) => live.find(({ id }) => sameId(id, event.id))
    games.value = pertinent(
      events.map((event) => ({ ...event, ...stands(event) })),
      until,
    )
    held = week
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

  /** The next tee time; undefined when the schedule names none. */
  function nextTee(): string | undefined {
    const coming = games.value.filter(({ start, status }) => start && status === 'Not Started')
    return coming.sort((a, b) => until(a.start) - until(b.start))[0]?.start
  }

  /** A tournament is under way, by what was heard of it last. */
  const isOn = () => games.value.some(({ status }) => isUnderWay(status))

  function clear(): void {
    games.value = []
    held = undefined
  }

  return { games, load, follow, nextTee, isOn, clear }
}

/** Of several tournaments those that concern the member now: the one that is played, else the nearest. */
export function pertinent(events: ScheduleEvent[], until: Until): ScheduleEvent[] {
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
 * Takes over from a live feed how the tournaments stand. False when the schedule must come anew: it lacks one
 * that is played, or doesn't tell what has become of another.
 */
export function followSchedule(games: ScheduleEvent[], feed: ScheduleEvent[], until: Until): boolean {
  let isRight = feed.every(({ id }) => games.some((game) => sameId(game.id, id)))
  for (const game of games) {
    const status = feed.find(({ id }) => sameId(id, game.id))?.status
    const isLost = !status && (game.isLive || until(game.start) < -LATE) && !isBreak(game.status)
    if (status) game.status = status
    game.isLive = !!status && !isAtRest(status)
    if (isLost) isRight = false
  }
  return isRight
}
