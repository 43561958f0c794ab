import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'

type ServerDate = string | Date | null | undefined

/** Nine months back or ahead: the year says more than the day. */
export const isTooOld = (date: ServerDate) => Math.abs(useDateService().diff(date)) >= 270 * DAY

export function isThisWeek(date: ServerDate): boolean {
  // 0 is the answer for what is no date.
  const distance = Math.abs(useDateService().diff(date))
  return distance > 0 && distance <= 7 * DAY
}
