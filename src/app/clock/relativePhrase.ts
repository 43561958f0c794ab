import {
  clockHour,
  counted,
  DAY,
  halfOfDay,
  HOUR,
  MINUTE,
  ordinalDay,
  sameDay,
  twoDigits,
  weekday,
} from './calendar'

/**
 * When something happens, relative to now: "in 20 minutes", "at 9 AM tomorrow", "Sep 4th". The phrase begins with a
 * blank, since callers append it to their own words.
 */
export function relativePhrase(date: Date, hasTime: boolean, now: Date): string {
  const wait = date.getTime() - now.getTime()
  const distance = Math.abs(wait)

  if (hasTime && distance < HOUR) return distanceInWords(Math.round(distance / MINUTE), 'minute', wait < 0)
  if (hasTime && distance < 18 * HOUR) {
    return distanceInWords(Math.abs(Math.round(wait / HOUR)), 'hour', wait < 0)
  }
  if (date.getHours() === 0 && distance < DAY) return hasTime ? ' tonight at midnight' : ' tonight'
  if (sameDay(date, now)) return ` at ${roundedTime(date)} today`
  if (!hasTime && distance < 7 * DAY) return ` ${weekday(date)}`
  if (distance < DAY) return ` at ${roundedTime(date)} ${wait < 0 ? 'yesterday' : 'tomorrow'}`
  if (distance < 7 * DAY) return ` ${weekday(date)} at ${clockHour(date)}${halfOfDay(date)}`
  return ` ${ordinalDay(date)}`
}

const distanceInWords = (count: number, unit: string, past: boolean) =>
  past ? ` ${counted(count, unit)} ago` : ` in ${counted(count, unit)}`

function roundedTime(date: Date): string {
  // Round down in the last minutes of an hour. Otherwise a deadline would seem to be later than it is.
  const minutes = Math.min(55, Math.round(date.getMinutes() / 5) * 5)
  return `${clockHour(date)}${minutes ? `:${twoDigits(minutes)}` : ''} ${halfOfDay(date)}`
}
