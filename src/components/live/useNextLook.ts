import { useDateService } from '@/app/clock/DateService'
import { logger } from '@/app/logger'
import { list } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { samePeriod } from '@/components/game/windows'
import { beforeEnd, liveWait, type Pace } from './liveWait'
import { useWeekSchedule } from './useWeekSchedule'

const log = logger('LiveLoop')

/** What a look at the live feed has found: other points, the same, or that nobody plays. */
export type Look = 'changed' | 'same' | 'nothing'

interface Found {
  look: Look
  /** The period that is followed. */
  week: number
  /** A tournament is on, or was a few minutes ago. */
  isPlayed: boolean
  /** ms until the server makes its reports anew. */
  reports: number
  batteryFactor: number
}

/** When a screen that follows the points of a period looks again: soon while there is play, else by its schedule. */
export function useNextLook(pace?: Pace) {
  const dates = useDateService()
  const schedule = useWeekSchedule()
  /** Since something changed. */
  let looks = 0
  let isSettled = false

  /** ms to the next look. */
  async function untilLook({ look, week, isPlayed, reports, batteryFactor }: Found): Promise<number> {
    const isChanged = look === 'changed'
    looks = isChanged ? 0 : look === 'nothing' ? Infinity : looks + 1
    const moment = { isPlayed, isChanged, looks, isSettled, batteryFactor }
    isSettled = true
    const loading = schedule.load(week).catch((reason) => {
      log.warn('No schedule:', reason)
      return false
    })
    // The calendar counts only while nothing happens.
    const isLoaded = isPlayed || isChanged || (await loading)
    const tee = schedule.nextTee()
    // The feed has a gap, or the schedule is wrong.
    const isDoubtful = look === 'nothing' && schedule.isOn()
    const wait = liveWait(
      {
        ...moment,
        tee: isLoaded && !isDoubtful ? (tee ? dates.diff(tee) : undefined) : 'unknown',
        isToday: tee?.startsWith(dates.getTodaysDate()),
        reports,
      },
      pace,
    )
    return lastLook(wait, week)
  }

  return { schedule, untilLook }
}

/** The last look at a period comes a minute before its end. */
export function lastLook(wait: number, week: number): number {
  const { scoring } = useGameService().getDetails()
  const end = list(scoring).find(({ PERIOD }) => samePeriod(PERIOD, week))?.END_DATE
  return end ? beforeEnd(wait, useDateService().diff(end)) : wait
}
