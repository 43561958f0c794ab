import { fullMonth } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { useGameService } from '@/components/game/GameService'

/** Returns the dates between which people can sign up, and today's date on the server's clock. */
function calendar() {
  const { parse, now } = useDateService()
  const { START_DATE, END_DATE } = useGameService().getDetails().registration ?? {}
  return { today: now(), start: START_DATE && parse(START_DATE), end: END_DATE && parse(END_DATE) }
}

/** The season to assume if the server sends no dates: a season begins in April. */
const usualSeason = (today: Date) => today.getFullYear() - (today.getMonth() < 3 ? 1 : 0)

/** Returns the year of the last season for which people could sign up. It is the year in which its sign-ups end. */
export function lastSeason(): number {
  const { today, start, end } = calendar()
  if (!end) return usualSeason(today)
  return end.getFullYear() - (start && start < today ? 0 : 1)
}

/** No screen uses it so far. */
export const thisSeason = lastSeason

/** Returns the month in which sign-ups open after today, for example "March 2027". */
export function nextSeason(): string {
  const { today, start } = calendar()
  if (!start) return `March ${usualSeason(today) + 1}`
  if (start > today) return monthOf(start)
  // The next date isn't known yet. Sign-ups open at about the same time each year: after the 20th, name the next month.
  const opening = new Date(start)
  while (opening <= today) opening.setFullYear(opening.getFullYear() + 1)
  if (opening.getDate() > 20) opening.setMonth(opening.getMonth() + 1, 1)
  return monthOf(opening)
}

const monthOf = (date: Date) => `${fullMonth(date)} ${date.getFullYear()}`
