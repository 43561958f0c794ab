import { defineStore } from 'pinia'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { logger } from '@/app/logger'
import { list } from '@/app/readers'
import { useGameService } from './GameService'
import { samePeriod } from './windows'

const log = logger('ReportService')

/** The server builds its reports anew every night. */
const NIGHTLY_HOUR = 4

export const useReportService = defineStore('ReportService', () => {
  /**
   * For how many ms what the server reports about a period stays right; without a week, about the
   * current one. Nothing when it is final, or when there is no such period yet.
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
    return Math.min(dates.next(windows) || Infinity, untilNight())
  }

  /**
   * For how many ms a report can be kept that was asked for a period, or for the current one, and tells of
   * an earlier one or of the same.
   */
  function lifetime(week: number | undefined, told: number | undefined): number {
    const current = useGameService().getCurrent()
    const asked = week || current
    const isLate = !!told && !!asked && !!current && asked <= current && told !== asked
    // What was asked for may be ready at any time.
    return Math.min(getExpiration(week) ?? Infinity, isLate ? 30 * MINUTE : Infinity, 4 * HOUR)
  }

  function untilNight(): number {
    const dates = useDateService()
    const night = dates.now()
    if (night.getHours() >= NIGHTLY_HOUR) night.setDate(night.getDate() + 1)
    night.setHours(NIGHTLY_HOUR, 0, 0, 0)
    return dates.diff(night)
  }

  return { getExpiration, lifetime }
})
