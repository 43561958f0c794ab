import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { count, list } from '@/app/readers'
import type { GamePeriod, GameRecord } from './gameRecord'
import { numberOf, samePeriod, type AskedPeriod, type Windows } from './windows'

const MONTH = 30 * DAY

/** Where the season stands: the current week and the playoff rounds. */
export function createRounds(game: GameRecord, { isTrading, isScoring }: Windows) {
  const dates = useDateService()
  const isAhead = (date?: string) => !!date && dates.diff(date) > 0

  /** The period that is being scored, or the last one that was. False before and after the season. */
  function getCurrent(): number | false {
    isScoring()
    const week = scoredWeek() || count(game.trading?.PERIOD) - 1
    return week > 0 && !isNextSeason() && week
  }

  function scoredWeek(): number {
    const { scoring, upcoming } = game
    const week = Array.isArray(scoring)
      ? count(scoring.findLast(({ START_DATE }) => START_DATE && !isAhead(START_DATE))?.PERIOD)
      : count(scoring?.PERIOD) - (isAhead(scoring?.START_DATE) ? 1 : 0)
    const following = Array.isArray(upcoming) ? 0 : count(upcoming?.PERIOD)
    if (week <= 0 || !following || following >= week) return week
    // A new season begins. The last scored period belongs to the old one.
    delete game.scoring
    return following - 1
  }

  /** Sign-up for the next season is open, though the calendar still shows last season's trading window. */
  function isNextSeason(): boolean {
    const end = game.trading?.END_DATE
    const start = game.registration?.START_DATE
    return !!end && !!start && Number(dates.parse(start)) - Number(dates.parse(end)) > MONTH
  }

  /** The last period whose scoring has ended. */
  function hasStarted(): number | false {
    let week = getCurrent()
    for (const { PERIOD, END_DATE } of [...list(game.scoring)].reverse()) {
      if (week && samePeriod(PERIOD, week) && isAhead(END_DATE)) week--
    }
    return week || false
  }

  const isMarked = ({ PLAYOFFS }: GamePeriod) => PLAYOFFS === 'Y'

  /** The playoff round for which lineups can be set now. */
  function isPlayoffs(): number | false {
    isTrading()
    const { playoffs, PERIOD } = game.trading ?? {}
    if (typeof playoffs === 'number') return playoffs
    if (playoffs !== undefined && playoffs !== null) return playoffs === true ? 1 : count(playoffs) || false
    const rounds = [...list(game.scoring), ...list(game.upcoming)].filter(isMarked)
    if (!rounds.some((round) => samePeriod(round.PERIOD, PERIOD))) return false
    return rounds.filter((round) => count(round.PERIOD) <= count(PERIOD)).length
  }

  /**
   * The playoff round of a period, or of the one that is being scored. True when it is in the playoffs but its round
   * isn't known.
   */
  function isInPlayoffs(period?: AskedPeriod | boolean | null): number | boolean {
    isScoring()
    const scored = count(list(game.scoring).findLast(isMarked)?.PERIOD)
    const asked = (period && numberOf(period)) || scored
    if (asked <= 0) return false
    const trading = isPlayoffs()
    const round = trading ? trading - (count(game.trading?.PERIOD) - asked) : 0
    return round > 0 ? round : scored > 0 && scored <= asked
  }

  return { getCurrent, hasStarted, isPlayoffs, isInPlayoffs }
}
