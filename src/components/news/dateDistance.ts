import { DAY } from '@/components/settings/calendar'
import { useDateService } from '@/components/settings/DateService'

type ServerDate = string | Date | null | undefined

/** Nine months back or ahead: the year says more than the day. */
export const isTooOld = (date: ServerDate) => Math.abs(useDateService().diff(date)) >= 270 * DAY

export const isThisWeek = (date: ServerDate) =>
  Boolean(date) && Math.abs(useDateService().diff(date)) <= 7 * DAY
