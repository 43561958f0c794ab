import { MINUTE } from '@/app/clock/calendar'
import { sameId } from '@/app/readers'
import { isAtRest, isOutcome, type ScheduleEvent } from '@/components/player/scheduleEvent'

/** A tournament that is being played, or was until a few minutes ago. */
export interface RunningTournament extends ScheduleEvent {
  /** Minutes since the tournament was last in play; 0 while it is played. */
  age: number
}

/** Minutes for which a tournament stays on the screen after play. */
const OLDEST = 10

/**
 * The tournaments to show after a live feed. `known` are those shown before, `since` is the time since the previous
 * feed in ms. Known tournaments keep their records, and the list stays the same array unless a tournament comes or
 * goes, so that the screen isn't drawn again.
 */
export function followTournaments(
  known: RunningTournament[],
  feed: ScheduleEvent[],
  since = 0,
): RunningTournament[] {
  const minutes = Math.max(Math.floor(since / MINUTE), 1)
  const kept = known.filter((tournament) => {
    const update = feed.find(({ id }) => sameId(id, tournament.id))
    if (update?.status) Object.assign(tournament, update)
    const isPlayed = !!update?.status && !isOutcome(update.status)
    tournament.age = isPlayed ? 0 : (tournament.age || 1) + minutes
    // The feed dropped the tournament in the middle of play, so its status is no longer right.
    const isLost = !isPlayed && !isBreak(tournament.status)
    return tournament.age <= OLDEST && !isLost
  })
  const added = feed.filter(
    ({ id, status }) => status && !isOutcome(status) && !known.some((one) => sameId(one.id, id)),
  )
  if (!added.length && kept.length === known.length) return known
  return [...kept, ...added.map((event) => ({ ...event, age: 0 })).reverse()]
}

/** Nobody is on the course: play has stopped for the day, or the tournament is over. */
export const isBreak = (status = ''): boolean => isAtRest(status) || /^End of /.test(status)

export const isUnderWay = (status = ''): boolean => !!status && status !== 'Not Started' && !isBreak(status)

export const isPlayed = (tournaments: RunningTournament[]): boolean => tournaments.some(({ age }) => !age)
