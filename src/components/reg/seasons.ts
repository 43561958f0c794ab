import { fullMonth } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { useGameService } from '@/components/game/GameService'

/** Returns the dates between which people can sign up, and today's date on the server's clock. */
function calendar() {
  const { parse, now } = useDateService()
  const { START_DATE, END_DATE } = useGameService().getDetails().registration ?? {}
  const today = now()
  const start = START_DATE ? parse(START_DATE) : undefined
  const end = END_DATE ? parse(END_DATE) : undefined
  return { today, start, end, year: today.getFullYear(), hasOpened: !!start && start < today }
}

/** The season to assume if the server sends no dates: a season begins in April. */
const usualSeason = (today: Date) => today.getFullYear() - (today.getMonth() < 3 ? 1 : 0)

/** No screen uses it so far. */
export function thisSeason(): number {
  const { today, end, year, hasOpened } = calendar()
  if (!end) return usualSeason(today)
  if (hasOpened) return end.getFullYear()
  return end.getFullYear() === year ? year - 1 : year
}

/** Returns the year of the last season for which people could sign up. */
export function lastSeason(): number {
  const { today, end, year, hasOpened } = calendar()
  if (!end) return usualSeason(today)
  return hasOpened ? end.getFullYear() : year - 1
}

/** Returns the month in which sign-ups open again, for example "March 2027". */
export function nextSeason(): string {
  const { today, start, end, year } = calendar()
  const month = today.getMonth()
  const opening = start ? (start.getMonth() + (start.getDate() > 20 ? 1 : 0)) % 12 : 2
  const closing = end ? end.getMonth() - (end.getDate() <= 10 ? 1 : 0) : 3

  if (end && end < today && end.getFullYear() === year) return monthOf(new Date(year + 1, opening))
  if (start && start > today) return monthOf(start)
  if (month < opening) return monthOf(new Date(year, opening))
  if (month > opening && month >= closing) return monthOf(new Date(year + 1, opening))
  return monthOf(today)
}

const monthOf = (date: Date) => `${fullMonth(date)} ${date.getFullYear()}`
