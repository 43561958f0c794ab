import { DAY, HOUR, MINUTE } from '@/app/clock/calendar'
import { amount } from '@/app/readers'
import type { GameRecord, Open } from '@/components/game/gameRecord'
import { real } from '@/components/game/windows'
import { isActive, isAlternative, isDisabled, lacksPremium, seesLiveScores } from '@/components/login/access'
import type { OwnText } from '@/components/markup/ownText'
import { accessNotice } from '@/components/team/accessNotice'
import type { Lineup } from '@/components/team/lineupRecord'

// ---------------------------------------------------------------- when to look again

interface Moment {
  /** ms to the next start or end of a window; false when none lies ahead. */
  distance: number | false
  isTrading: Open
  /** Lineups may be changed while they are scored. */
  isFlexTrading: boolean
  isScoring: Open
  isProtected: boolean
}

const LONGEST = 4 * HOUR

/**
 * How often the lineup is looked after. It comes anew with each turn of the calendar, and between them while it
 * can change by itself: then the wait counts from the last time. Nothing when the season is over.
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

// ---------------------------------------------------------------- what to say

export interface Notice {
  text: string | OwnText
  level: 'info' | 'error'
  /** The text goes on with how long this is from now, and wears a clock that shows the time. */
  date?: string
}

interface Situation {
  game: Pick<GameRecord, 'trading' | 'next' | 'upcoming'>
  team: Pick<Lineup, 'code' | 'salarytotal'>
  isTrading: Open
  isScoring: Open
  /** Upgrades are on sale in the app. */
  isUpgrade: boolean
  /** From when a lineup can be set, where that is known. */
  isChangeTeam: boolean | string
  isReviewer: boolean
  hasLive: boolean
  /** Connection and battery allow a look at the live statistics. */
  canAskLive: boolean
  /** ms since the last notice on this screen; Infinity before the first. */
  sinceLast: number
  /** ms to a server date, negative once it has passed. */
  until(date: string): number
  supportPhone: string
}

/**
 * The one notice that the calendar or the team's access calls for. "live": first see whether somebody plays.
 * "update": nothing to say, so an old app may speak up.
 */
export function calendarNotice(situation: Situation): Notice | 'live' | 'update' | undefined {
  const { game, team, isTrading, isScoring, isReviewer, hasLive, sinceLast, until } = situation
  const trading = real(game.trading)
  const isAhead = (date?: string): date is string => !!date && until(date) > 0
  const isSoon = (date?: string): date is string => isAhead(date) && until(date) <= DAY
  const hourly = (text: string, date: string): Notice | undefined =>
    sinceLast >= HOUR ? { text, level: 'info', date } : undefined

  if (!isTrading && !amount(team.salarytotal)) {
    const { isChangeTeam } = situation
    const starts = [trading?.START_DATE, real(game.next)?.START_DATE]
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
  for (const window of [trading, real(game.next)]) {
    if (isSoon(window?.START_DATE)) return hourly('Trading starts', window.START_DATE)
  }
  const scoring = Array.isArray(game.upcoming) ? game.upcoming[0] : game.upcoming
  return isSoon(scoring?.START_DATE) ? hourly('Scoring starts', scoring.START_DATE) : undefined
}

const lacksAccess = (team: Situation['team']) => lacksPremium(team) || isDisabled(team)
