import { useDateService } from '@/app/clock/DateService'
import { logger } from '@/app/logger'
import { list } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { samePeriod } from '@/components/game/windows'
import { beforeEnd, liveWait } from './liveWait'
import { useWeekSchedule } from './useWeekSchedule'

const log = logger('LiveLoop')

/** What a check of the live feed found; "no play": the server has no live points now. */
export type CheckResult = 'changed' | 'unchanged' | 'no play'

interface LastCheck {
  result: CheckResult
  /** The period whose live points the screen shows. */
  week: number
  /** A tournament is being played, or was a few minutes ago. */
  isPlayed: boolean
  /** ms until the server builds new reports. */
  untilReports: number
  batteryFactor: number
}

/** Decides when a screen checks the live feed again. `waitInPlay`: ms between checks while a tournament is played. */
export function useNextCheck(waitInPlay?: number) {
  const dates = useDateService()
  const schedule = useWeekSchedule()
  let quietChecks = 0
  let isFirst = true

  /** Milliseconds until the next check. */
  async function untilNextCheck(last: LastCheck): Promise<number> {
    const { result, week, isPlayed, untilReports, batteryFactor } = last
    const isChanged = result === 'changed'
    quietChecks = isChanged ? 0 : result === 'no play' ? Infinity : quietChecks + 1
    const situation = { isPlayed, isChanged, quietChecks, isFirst, untilReports, batteryFactor }
    isFirst = false
    const loading = schedule.load(week).catch((reason) => {
      log.warn('No schedule:', reason)
      return false
    })
    // The schedule matters only while the points don't change, so wait for it only then.
    const isLoaded = isPlayed || isChanged || (await loading)
    const tee = schedule.nextTee()
    // The schedule has a tournament in play, but the feed has none: one of them is wrong.
    const isContradicted = result === 'no play' && schedule.isPlayed()
    const untilTee = tee ? dates.diff(tee) : undefined
    const wait = liveWait(
      {
        ...situation,
        untilTee: isLoaded && !isContradicted ? untilTee : 'unknown',
        isToday: tee?.startsWith(dates.getTodaysDate()),
      },
      waitInPlay,
    )
    return endWithPeriod(wait, week)
  }

  return { schedule, untilNextCheck }
}

/** Shortens a wait that would pass the end of the period: the last check comes a minute before it. */
export function endWithPeriod(wait: number, week: number): number {
  const { scoring } = useGameService().getDetails()
  const end = list(scoring).find(({ PERIOD }) => samePeriod(PERIOD, week))?.END_DATE
  return end ? beforeEnd(wait, useDateService().diff(end)) : wait
}
