import { MINUTE } from '@/app/clock/calendar'
import { sameId } from '@/app/readers'
import { isAtRest, isOutcome, type ScheduleEvent } from '@/components/player/scheduleEvent'

/** A tournament that is being played, or was until a few minutes ago. */
export interface RunningTournament extends ScheduleEvent {
  /** 0 while it is played; then it grows until the tournament goes. */
  age: number
}

const OLDEST = 10

/**
 * The tournaments of a screen after a live feed. Those that were there stay the same records, and the list stays the
 * same while none comes or goes: nothing is drawn anew then. `since`: ms since the feed before.
 */
export function followTournaments(
  held: RunningTournament[],
  feed: ScheduleEvent[],
  since = 0,
): RunningTournament[] {
  const minutes = Math.max(Math.floor(since / MINUTE), 1)
  const followed = held.filter((tournament) => {
    const news = feed.find(({ id }) => sameId(id, tournament.id))
    if (news?.status) Object.assign(tournament, news)
    const isPlayed = !!news?.status && !isOutcome(news.status)
    tournament.age = isPlayed ? 0 : (tournament.age || 1) + minutes
    // Gone in the middle of play: the feed has nothing more to say about it.
    const isLost = !isPlayed && !isBreak(tournament.status)
    return tournament.age <= OLDEST && !isLost
  })
  const arrived = feed.filter(
    ({ id, status }) => status && !isOutcome(status) && !held.some((known) => sameId(known.id, id)),
  )
  if (!arrived.length && followed.length === held.length) return held
  return [...followed, ...arrived.map((event) => ({ ...event, age: 0 })).reverse()]
}

/** Nobody plays, for the day or for good. */
export const isBreak = (status = ''): boolean => isAtRest(status) || /^End of /.test(status)

export const isUnderWay = (status = ''): boolean => !!status && status !== 'Not Started' && !isBreak(status)

export const isPlayed = (tournaments: RunningTournament[]): boolean => tournaments.some(({ age }) => !age)
