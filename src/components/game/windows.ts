import { useDateService } from '@/app/clock/DateService'
import { count, flag, isRecord, list } from '@/app/readers'
import type { GamePeriod, GameRecord, OpenPeriod } from './gameRecord'

/** A period's number or its window. */
export type AskedPeriod = number | string | GamePeriod

export const samePeriod = (a: unknown, b: unknown): boolean => count(a) > 0 && count(a) === count(b)

export const numberOf = (period: AskedPeriod | true): number =>
  count(isRecord(period) ? period.PERIOD : period)

/** Ignores a window that closes in the same hour in which it opens: the calendar uses such windows to fill gaps. */
export const realWindow = (window?: GamePeriod): GamePeriod | undefined =>
  window?.END_DATE && window.START_DATE?.slice(0, 14) !== window.END_DATE.slice(0, 14) ? window : undefined

/**
 * Tells what is open now and for which period, from the game record and the server's clock. Calls `changed` when the
 * next window has replaced the current one.
 */
export function createWindows(game: GameRecord, changed: () => void) {
  const dates = useDateService()
  const isAhead = (date?: string): date is string => !!date && dates.diff(date) > 0

  function openPeriod(window: GamePeriod | GamePeriod[] | undefined): OpenPeriod {
    // While periods overlap, the last one in the list is the newest.
    if (Array.isArray(window)) return window.map(openPeriod).findLast(Boolean) ?? false
    if (!window?.START_DATE || !window.END_DATE) return false
    return dates.between(window.START_DATE, window.END_DATE) && (count(window.PERIOD) || true)
  }

  /**
   * When the next window has opened, it replaces the current one. The window after it is known only to the server.
   */
  function advance(coming: 'next' | 'upcoming', current: 'trading' | 'scoring'): OpenPeriod {
    const open = openPeriod(game[coming])
    if (open) {
      Object.assign(game, { [current]: game[coming] })
      delete game[coming]
      changed()
    }
    return open
  }

  const isRegistration = (): OpenPeriod => openPeriod(game.registration)
  const isUpgrade = (): OpenPeriod => openPeriod(game.upgrade)
  /** The period whose lineups can be changed now. */
  const isTrading = (): OpenPeriod => openPeriod(game.trading) || advance('next', 'trading')
  const isFreeTrading = (): boolean => !!isTrading() && flag(game.trading?.FREE)

  /** Whether this period is being scored. Without a period: the one that is being scored. */
  function isScoring(period?: AskedPeriod | boolean | null): OpenPeriod {
    if (period === undefined || period === null || period === false) {
      return openPeriod(game.scoring) || advance('upcoming', 'scoring')
    }
    return openPeriod(list(game.scoring).find(({ PERIOD }) => samePeriod(PERIOD, numberOf(period))))
  }

  /** The period that is being scored while its lineups can still be changed. */
  function isFlexTrading(): number | false {
    const period = isTrading()
    return typeof period === 'number' && !!isScoring(period) && period
  }

  /** True when a new team may set its lineup now, otherwise the date from which it may, if known. */
  function isChangeTeam(): boolean | string {
    if (isRegistration()) {
      const start = game.registration?.CHANGE_TEAM
      if (isAhead(start)) return start
      return !!isTrading() || startOf(game.next) || false
    }
    return !!isTrading() || startOf(realWindow(game.trading)) || startOf(realWindow(game.next)) || false
  }

  const startOf = (window?: GamePeriod) => (isAhead(window?.START_DATE) ? window.START_DATE : undefined)

  return { isRegistration, isUpgrade, isTrading, isFreeTrading, isScoring, isFlexTrading, isChangeTeam }
}

export type Windows = ReturnType<typeof createWindows>
