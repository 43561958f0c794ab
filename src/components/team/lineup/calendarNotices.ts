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
  /** ms until the next trading or scoring window starts or ends; false when the season is over. */
  distance: number | false
  isTrading: OpenPeriod
  /** Members can still trade golfers while the period is scored. */
  isFlexTrading: boolean
  isScoring: OpenPeriod
  isProtected: boolean
}

const LONGEST = 4 * HOUR

/**
 * Returns how long to wait before loading the lineup again, in ms. Count it from the last load if `fromLast` is true.
 * Otherwise count it from now: it ends when the calendar changes. Returns `undefined` when the season is over.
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
  /** If given, the notice ends with the time that is left until this date, and its icon is a clock with that time. */
  date?: string
}

interface Situation {
  game: Pick<GameRecord, 'trading' | 'next' | 'upcoming'>
  team: Pick<Lineup, 'code' | 'salarytotal'>
  isTrading: OpenPeriod
  isScoring: OpenPeriod
  /** True if the app sells upgrades at the moment. */
  isUpgrade: boolean
  /** True if members can set the lineup of a new team now; otherwise the date from which they can, if it is known. */
  isChangeTeam: boolean | string
  /** True for people who review the app for an app store, and where upgrades can't be sold. */
  hidesOffers: boolean
  /** True if the team's season is over. */
  isOver: boolean
  hasLive: boolean
  /** True if the phone is online and its battery isn't low, so that the app may ask for live scores. */
  canAskLive: boolean
  /** ms since this screen last showed a notice; Infinity if it hasn't yet. */
  sinceLast: number
  /** ms until a server date; negative if it has passed. */
  until(date: string): number
  supportPhone: string
}

/**
 * Chooses the notice about the calendar or the team's access. Returns "live" if the screen should say that scoring is
 * in progress, once it has checked that golfers are playing. Returns "update" if there is no notice, so that the
 * screen may offer an app update.
 */
export function calendarNotice(situation: Situation): Notice | 'live' | 'update' | undefined {
  const { game, team, isTrading, isScoring, hidesOffers, hasLive, sinceLast, until } = situation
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

  if (situation.isOver && lacksPremium(team)) return 'update'
  const isRestricted = !isActive(team)
  if (!hidesOffers && lacksAccess(team) && (isRestricted || sinceLast >= 4 * HOUR)) {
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
