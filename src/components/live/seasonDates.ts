import { fullWeekday, HOUR, MINUTE, ordinalDay } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { list } from '@/app/readers'
import type { GamePeriod } from '@/components/game/gameRecord'
import { useGameService } from '@/components/game/GameService'

const THURSDAY = 4
/** The start of an earlier season. Later seasons begin a multiple of 52 weeks after it. */
const FIRST_SEASON = '2023-04-06 05:30:00'

/** The day when the season's scoring begins, as in "Thursday, Apr. 6th"; empty when it has begun. */
export function startSeason(): string {
  const dates = useDateService()
  const { isScoring, isTrading, getDetails } = useGameService()
  const { scoring, upcoming, trading, next, registration } = getDetails()
  const now = dates.now().getTime()
  const earliest = now - 2 * HOUR
  const read = (date?: string) => {
    const time = date ? dates.parse(date)?.getTime() : undefined
    return time !== undefined && time >= earliest ? time : undefined
  }
  const single = (window?: GamePeriod | GamePeriod[]) => (Array.isArray(window) ? undefined : window)

  /**
   * Scoring begins on Thursdays: finds the last Thursday up to a date. If it has passed, returns a time close to now.
   */
  const thursday = (time?: number) => {
    if (time === undefined) return undefined
    const date = new Date(time)
    while (date.getDay() !== THURSDAY && date.getTime() > earliest) date.setDate(date.getDate() - 1)
    if (date.getTime() < earliest) date.setDate(date.getDate() + 1)
    return date.getTime()
  }

  const scored = isScoring()
    ? single(scoring)?.END_DATE
    : (list(upcoming)[0]?.START_DATE ?? list(scoring)[0]?.START_DATE)
  const traded = isTrading() ? trading?.END_DATE : (next ?? trading)?.END_DATE
  const start = read(scored) ?? thursday(read(traded)) ?? thursday(afterRegistration())
  if (start === undefined || start <= now) return ''
  const date = new Date(start)
  return `${fullWeekday(date)}, ${ordinalDay(date).replace(' ', '. ')}`

  function afterRegistration(): number {
    const date = dates.parse(registration?.END_DATE || FIRST_SEASON)!
    while (date.getTime() < earliest) date.setDate(date.getDate() + 364)
    return date.getTime()
  }
}

/** When everybody may see the scores of the current period, as in "in 30 minutes" or "Sunday". */
export function endOfScoring(): string {
  const dates = useDateService()
  const { scoring } = useGameService().getDetails()
  const end = Array.isArray(scoring) ? undefined : dates.parse(scoring?.END_DATE || '')
  if (!end) return 'Monday'
  const now = dates.now()
  if (end.getTime() > new Date(now).setHours(23, 59, 59, 999)) return fullWeekday(end)
  return dates.format(new Date(Math.max(now.getTime(), end.getTime()) + 30 * MINUTE)).trim()
}

/** Weekday of the next nightly report, or of the end of scoring when that is sooner. No screen uses it so far. */
export function endOfDay(): string {
  const dates = useDateService()
  const { scoring } = useGameService().getDetails()
  const end = Array.isArray(scoring) ? undefined : dates.parse(scoring?.END_DATE || '')
  const now = dates.now()
  const night = now.getHours() < 5 ? now : new Date(now.getTime() + 20 * HOUR)
  return fullWeekday(end && end > now && end < night ? end : night)
}
