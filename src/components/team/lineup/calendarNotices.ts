import { DAY, HOUR, MINUTE } from '@/app/clock/calendar'
import { amount } from '@/app/readers'
import type { GameRecord, OpenPeriod } from '@/components/game/gameRecord'
import { realWindow } from '@/components/game/windows'
import { isActive, isAlternative, isDisabled, lacksPremium, seesLiveScores } from '@/components/login/access'
import type { OwnText } from '@/components/markup/ownText'
import { accessNotice } from '@/components/team/accessNotice'
import type { Lineup } from '@/components/team/lineupRecord'

// ---------------------------------------------------------------- when to reload the lineup

interface Moment {
  /** ms to the next start or end of a trading or scoring window; false when the season is over. */
  distance: number | false
  isTrading: OpenPeriod
  /** The lineup can be changed while it is scored. */
  isFlexTrading: boolean
  isScoring: OpenPeriod
  isProtected: boolean
}

const LONGEST = 4 * HOUR

/**
 * The wait in ms before the lineup is loaded again. `fromLast`: counted from the last load, because the lineup can change
 * at any time. Otherwise counted from now, to the next change of the calendar. Undefined when the season is over.
 */
export function checkInterval(moment: Moment): { every: number; fromLast: boolean } | undefined {
  const { distance, isTrading, isFlexTrading, isScoring, isProtected } = moment
  if (!distance) return undefined
  const between = (every: number) => ({ every, fromLast: true })
  if (distance > 5 * MINUTE && isTrading && isFlexTrading) return between(5 * MINUTE)
  if (distance > 30 * MINUTE && isScoring && isProtected) return between(30 * MINUTE)
  if (distance >= HOUR && distance <= 9 * HOUR + 20 * MINUTE && isTrading) return between(HOUR)
  return { every: distance, fromLast: false }
}

export const nextCheck = (every: number, sinceLast: number): number => Math.min(every - sinceLast, LONGEST)

// ---------------------------------------------------------------- which notice to show

export interface Notice {
  text: string | OwnText
  level: 'info' | 'error'
  /** The notice ends with the time from now to this date, and its icon is a clock that shows the date's time. */
  date?: string
}

interface Situation {
  game: Pick<GameRecord, 'trading' | 'next' | 'upcoming'>
  team: Pick<Lineup, 'code' | 'salarytotal'>
  isTrading: OpenPeriod
  isScoring: OpenPeriod
  /** Upgrades are on sale in the app. */
  isUpgrade: boolean
  /** The date from which a lineup can be set, if it is known. */
  isChangeTeam: boolean | string
  isReviewer: boolean
  hasLive: boolean
  /** Connection and battery allow a request for live statistics. */
  canAskLive: boolean
  /** ms since the last notice on this screen; Infinity before the first. */
  sinceLast: number
  /** ms to a server date, negative once it has passed. */
  until(date: string): number
  supportPhone: string
}

/**
 * The notice about the calendar or the team's access. "live": report that scoring is in progress, if a golfer is playing.
 * "update": there is no notice, so the member can be asked to update the app.
 */
export function calendarNotice(situation: Situation): Notice | 'live' | 'update' | undefined {
  const { game, team, isTrading, isScoring, isReviewer, hasLive, sinceLast, until } = situation
  const trading = realWindow(game.trading)
  const isAhead = (date?: string): date is string => !!date && until(date) > 0
  const isSoon = (date?: string): date is string => isAhead(date) && until(date) <= DAY
  const hourly = (text: string, date: string): Notice | undefined =>
    sinceLast >= HOUR ? { text, level: 'info', date } : undefined

  if (!isTrading && !amount(team.salarytotal)) {
    const { isChangeTeam } = situation
    const starts = [trading?.START_DATE, realWindow(game.next)?.START_DATE]
    const date = typeof isChangeTeam === 'string' ? isChangeTeam : starts.find(isAhead)
    return date ? hourly('Lineup selection available', date) : undefined
  }

  const isRestricted = !isActive(team)
  if (!isReviewer && lacksAccess(team) && (isRestricted || sinceLast >= 4 * HOUR)) {
    return sinceLast >= 4 * HOUR ? accessNotice(situation) : undefined
  }
  if (isRestricted) {
    const text = isAlternative(team) ? 'Alternative entry.' : 'Possible credit issue.'
    return { text: `${text} Access restricted.`, level: 'error' }
  }

  const end = game.trading?.END_DATE
  if (!end || !(sinceLast >= HOUR || (hasLive && isScoring))) return 'update'
  if (trading && isSoon(end)) return hourly('Roster selection ends', end)
  if (trading && until(end) <= 0 && until(end) >= -4 * HOUR) return hourly('Roster selection ended', end)
  if (hasLive && isScoring && situation.canAskLive && seesLiveScores(team)) return 'live'
  for (const window of [trading, realWindow(game.next)]) {
    if (isSoon(window?.START_DATE)) return hourly('Trading starts', window.START_DATE)
  }
  const scoring = Array.isArray(game.upcoming) ? game.upcoming[0] : game.upcoming
  return isSoon(scoring?.START_DATE) ? hourly('Scoring starts', scoring.START_DATE) : undefined
}

const lacksAccess = (team: Situation['team']) => lacksPremium(team) || isDisabled(team)
