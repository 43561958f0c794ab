import { DAY } from '@/app/clock/calendar'
import { useDateService, type ServerDate } from '@/app/clock/DateService'

// No screen uses these functions so far.

/** From nine months away, show the year instead of the day. */
export const isTooOld = (date: ServerDate) => Math.abs(useDateService().diff(date)) >= 270 * DAY

export function isThisWeek(date: ServerDate): boolean {
  // `diff` returns 0 when there is no date.
  const distance = Math.abs(useDateService().diff(date))
  return distance > 0 && distance <= 7 * DAY
}
