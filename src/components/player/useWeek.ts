import { ref, shallowRef, watch } from 'vue'
import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { logger } from '@/app/logger'
import { hasTeam } from './playerRecord'
import { usePlayerScheduleService } from './PlayerScheduleService'
import { isAtRest, isOutcome, isSameTournament, type ScheduleEvent } from './scheduleEvent'

const log = logger('WeekTournaments')

export interface Week {
  /** The number of the week. The default is the week for which members choose lineups now. */
  week?: number | string
  /** Short name of a professional team. If given, only its matches are used. */
  team?: string
}

/**
 * Loads a week's tournaments. `answer` is the result of `read` for them. Starts again when the week or team changes.
 * No screen uses it so far.
 */
export function useWeek<Answer>(
  week: () => Week,
  read: (events: ScheduleEvent[]) => Answer | Promise<Answer>,
) {
  const answer = shallowRef<Answer>()
  const loading = ref(false)
  let newest = 0

  watch(
    () => JSON.stringify(week()),
    async () => {
      const own = ++newest
      loading.value = true
      try {
        const found = await read(await tournaments(week()))
        if (own === newest) answer.value = found
      } catch (reason) {
        log.warn('No tournaments:', reason)
      }
      if (own === newest) loading.value = false
    },
    { immediate: true },
  )
  return { answer, loading }
}

async function tournaments({ week, team }: Week): Promise<ScheduleEvent[]> {
  const { findByTeam, findByWeek } = usePlayerScheduleService()
  const events = await (hasTeam(team) ? findByTeam(team, week) : findByWeek(week))
  return events.filter(({ opponent }) => !!opponent === hasTeam(team))
}

/**
 * Returns the tournament that is being played, or the next one, with its newest state. A tournament that started more
 * than six hours ago is skipped.
 */
export async function currentTournament(
  events: ScheduleEvent[],
  week?: Week['week'],
): Promise<ScheduleEvent | undefined> {
  const { diff } = useDateService()
  const event = events.find(({ start, status }) => start && diff(start) >= -6 * HOUR && !isOutcome(status))
  if (!event?.status || isAtRest(event.status)) return event
  if (event.status === 'Not Started' && diff(event.start) > 0) return event
  const live = await usePlayerScheduleService()
    .findByLiveStats(week)
    .catch(() => [])
  const status = live.find((one) => one.status && isSameTournament(one, event))?.status
  return status ? { ...event, status } : event
}
