import { clockHour, fullWeekday, halfOfDay, monthName, twoDigits } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { count, list } from '@/app/readers'
import { useGameService } from './GameService'

const dayAndMonth = (date: Date) => `${monthName(date)} ${date.getDate()}`

/** The day on which play of a week begins: "Jun 11". Empty until the season's calendar is known. */
export function playDay(week: number): string {
  const { scoring, upcoming } = useGameService().getDetails()
  const known = [...list(scoring), ...list(upcoming)].at(-1)
  const day = useDateService().localize(known?.START_DATE)
  const period = count(known?.PERIOD)
  if (!day || !period) return ''
  day.setDate(day.getDate() + 7 * (week - period))
  return dayAndMonth(day)
}

/** When trading for a week closes, in the member's time zone: "Thursday at 5 AM". */
export function tradeDeadline(): string {
  const { trading, next } = useGameService().getDetails()
  const end = useDateService().localize((trading ?? next)?.END_DATE)
  if (!end) return 'the day play begins'
  const minutes = end.getMinutes() ? `:${twoDigits(end.getMinutes())}` : ''
  return `${fullWeekday(end)} at ${clockHour(end)}${minutes} ${halfOfDay(end)}`
}

/** The last day to sign up a team: "Jul 2". */
export function signUpDeadline(): string {
  const end = useDateService().localize(useGameService().getDetails().registration?.END_DATE)
  return end ? dayAndMonth(end) : ''
}
