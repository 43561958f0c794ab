import { defineStore } from 'pinia'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { logger } from '@/app/logger'
import { list } from '@/app/readers'
import { useGameService } from './GameService'
import { samePeriod } from './windows'

const log = logger('ReportService')

/** The server rebuilds its reports every night at this hour. */
const NIGHTLY_HOUR = 4

export const useReportService = defineStore('ReportService', () => {
  /**
   * How many ms a report about this period stays correct; without a week, one about the current period. Returns
   * `undefined` when the period is over or doesn't exist yet.
   */
  function getExpiration(week?: number | false): number | undefined {
    const { getDetails, getCurrent, isScoring, isTrading } = useGameService()
    const dates = useDateService()
    const current = getCurrent()
    const asked = week || current
    if (!asked) {
      log.warn('[RPT] No scoring period provided.')
      return undefined
    }
    const isScored = isScoring(asked)
    const isToCome = !week || (current && asked > current)
    if (!isScored && !isToCome) {
      log.warn(`[RPT:${asked}] Scoring for week #${asked} not found.`)
      return undefined
    }
    const { scoring, trading } = getDetails()
    const windows = [
      isScored && list(scoring).find(({ PERIOD }) => samePeriod(PERIOD, asked)),
      isTrading() && trading?.PERIOD && (!week || samePeriod(trading.PERIOD, week)) && trading,
    ]
    return Math.min(dates.next(windows) || Infinity, untilRebuilt())
  }

  /**
   * How many ms a report can be cached. `week` is the period that was requested (the current one if missing), `reported`
   * the period in the reply. While the requested report isn't ready, that is an earlier one or `undefined`.
   */
  function lifetime(week: number | undefined, reported: number | undefined): number {
    const current = useGameService().getCurrent()
    const asked = week || current
    const isLate = !!asked && !!current && asked <= current && reported !== asked
    // Just after a period begins, also on a phone whose clock is fast, the server has no report for a moment.
    const untilReady = reported === undefined ? 3 * MINUTE : 30 * MINUTE
    return Math.min(getExpiration(week) ?? untilRebuilt(), isLate ? untilReady : Infinity, 4 * HOUR)
  }

  /**
   * ms until the server has final results for the period that is being scored; `undefined` if none is scored. Reports must
   * be loaded again then.
   */
  const untilFinal = () =>
    untilAfter(list(useGameService().getDetails().scoring).map(({ END_DATE }) => END_DATE))

  /**
   * ms until golfers and teams must be loaded again: when scoring begins, they get the new week, and when it ends, the
   * final points.
   */
  function untilScoringChanges(): number | undefined {
    const { scoring, upcoming } = useGameService().getDetails()
    const windows = [...list(scoring), ...list(upcoming)]
    return untilAfter(windows.flatMap(({ START_DATE, END_DATE }) => [START_DATE, END_DATE]))
  }

  /** ms until one minute after the next of these dates. The minute is for phones whose clock is fast. */
  function untilAfter(dates: (string | undefined)[]): number | undefined {
    const { diff } = useDateService()
    const waits = dates.flatMap((date) => (date ? diff(date) + MINUTE : [])).filter((wait) => wait > 0)
    return waits.length ? Math.min(...waits) : undefined
  }

  const untilRebuilt = () => Math.min(untilNight(), untilFinal() ?? Infinity)

  function untilNight(): number {
    const dates = useDateService()
    const night = dates.now()
    if (night.getHours() >= NIGHTLY_HOUR) night.setDate(night.getDate() + 1)
    night.setHours(NIGHTLY_HOUR, 0, 0, 0)
    return dates.diff(night)
  }

  return { getExpiration, lifetime, untilScoringChanges }
})
