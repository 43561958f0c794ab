/**
 * Holds lengths of time in ms and the small pieces from which the clock's other modules build
 * their texts. The functions keep no state and read a date's local fields, so the caller decides
 * which clock a text shows by the `Date` it passes. Names are English whatever the device's
 * language.
 */
export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

/**
 * The order matters: `getMonth` counts from 0 for January, and `getDay` from 0 for Sunday.
 */
const months = 'January February March April May June July August September October November December'.split(
  ' ',
)
const weekdays = 'Sunday Monday Tuesday Wednesday Thursday Friday Saturday'.split(' ')

export const fullMonth = (date: Date): string => months[date.getMonth()]!
export const monthName = (date: Date): string => fullMonth(date).slice(0, 3)
export const fullWeekday = (date: Date): string => weekdays[date.getDay()]!
export const weekday = (date: Date): string => fullWeekday(date).slice(0, 3)

export const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** 2023-08-24 */
export const isoDay = (date: Date): string =>
  [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-')

/** The hour on a twelve-hour clock. */
export const clockHour = (date: Date): number => date.getHours() % 12 || 12
export const halfOfDay = (date: Date): 'AM' | 'PM' => (date.getHours() < 12 ? 'AM' : 'PM')

export const sameDay = (a: Date, b: Date): boolean => a.toDateString() === b.toDateString()

/** Sep 4th */
export function ordinalDay(date: Date): string {
  const day = date.getDate()
  // 11 to 13 skip the table and get "th", as do digits that aren't in it: 12th, 22nd, 24th.
  const suffix = (day < 11 || day > 13) && { 1: 'st', 2: 'nd', 3: 'rd' }[day % 10]
  return `${monthName(date)} ${day}${suffix || 'th'}`
}

/** 1 hour, 2 hours */
export const counted = (count: number, unit: string): string => `${count} ${unit}${count === 1 ? '' : 's'}`
