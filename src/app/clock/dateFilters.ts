/*
 * Words a server date for display, relative to the present. The functions first let `localize`
 * move the date into the device's time zone, and the two that build a text then measure it against
 * the device's own clock. Both check the distance first, then midnight, which stands for a date
 * without a time. They return an empty text for a missing date.
 */
import {
  clockHour,
  counted,
  DAY,
  fullWeekday,
  halfOfDay,
  HOUR,
  MINUTE,
  monthName,
  ordinalDay,
  sameDay,
  twoDigits,
  weekday,
} from './calendar'
import { useDateService, type ServerDate } from './DateService'

// No screen uses these functions so far.

/** A server date in the device's time zone, for templates with a format of their own. */
export const toLocalTime = (date: ServerDate): ServerDate => useDateService().localize(date) ?? date

/** Short, relative to today: "6:05 PM", "Thu 7am", "Friday", "Sep 7". */
export function toTodaysDate(date: ServerDate): string {
  const reading = useDateService().localize(date)
  if (!reading) return ''
  const now = new Date()
  const minutes = reading.getMinutes()
  const midnight = reading.getHours() === 0 && minutes === 0
  // Exactly seven days still get a weekday, the same one as today's.
  if (Math.abs(reading.getTime() - now.getTime()) > 7 * DAY)
    return `${monthName(reading)} ${reading.getDate()}`
  if (sameDay(reading, now)) {
    return midnight ? 'Today' : `${clockHour(reading)}:${twoDigits(minutes)} ${halfOfDay(reading)}`
  }
  if (midnight) return fullWeekday(reading)
  return `${weekday(reading)} ${clockHour(reading)}${halfOfDay(reading).toLowerCase()}`
}

/** The distance from now: "20 minutes later", "yesterday", "3 days ago". */
export function relative(date: ServerDate): string {
  const reading = useDateService().localize(date)
  if (!reading) return ''
  const now = new Date()
  const wait = reading.getTime() - now.getTime()
  const distance = Math.abs(wait)
  // 58 becomes 60 and 2 becomes 0, so 00:02 still counts as midnight below.
  const minutes = Math.round(reading.getMinutes() / 5) * 5
  // `wait` chooses the word, so the count loses its sign.
  const inWords = (count: number, unit: string) =>
    `${counted(Math.abs(count), unit)} ${wait < 0 ? 'ago' : 'later'}`

  if (distance > 7 * DAY) return ordinalDay(reading)
  if (reading.getHours() === 0 && minutes === 0) {
    return sameDay(reading, now) ? '12 AM today' : daysAway()
  }
  if (distance < HOUR) return inWords(Math.round(wait / MINUTE), 'minute')
  if (distance < 18 * HOUR) return inWords(Math.round(wait / HOUR), 'hour')
  if (sameDay(reading, now)) return inWords(Math.round(wait / HOUR) + (minutes >= 45 ? 1 : 0), 'hour')
  return daysAway()

  function daysAway(): string {
    // Less than half a day rounds to 0, and the sign then makes it one day. At 2 PM the next
    // midnight is 10 hours away and reads "tomorrow".
    const days = Math.round(wait / DAY) || Math.sign(wait)
    if (days === -1) return 'yesterday'
    return days === 1 ? 'tomorrow' : inWords(days, 'day')
  }
}
