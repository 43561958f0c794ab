import { clockHour, monthName, sameDay, twoDigits, weekday, DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { amount, list } from '@/app/readers'
import { splitGolferName } from './golferTexts'

type Text = string | number | null | undefined

const trimmed = (value: Text): string => String(value ?? '').trim()
const withoutEnd = (value: Text): string => trimmed(value).replace(/\bEnd of\s+/i, '')

/** Turns "Marsh, Alden" into "A. Marsh" and "Varrick, III, Alden" into "A. Varrick III". */
export function shortname(name: Text): string {
  const [first, last] = splitGolferName(name)
  return first ? `${initial(first)} ${last}` : last
}

function initial(first: string): string {
  if (first.length <= 2) return first
  return first[1] === '.' ? first.replace(/\.\s*/g, '') : `${first[0]}.`
}

/** Turns "End of Round 2" into "Round 2" and "Finished" into "Final". */
export const shortstatus = (status: Text): string => withoutEnd(status).replace(/\bFinished\b/, 'Final')

export const shortheadline = withoutEnd

/** Turns "T12: Running, -4 thru 15" into "T12". */
export const justrank = (headline: Text): string => withoutEnd(headline).replace(/^([^:]+):.*$/s, '$1')

/**
 * Takes a headline apart, such as "T80: " + "Running, " + "+5 thru 14". Narrow rows hide the part in the middle: how far
 * the golfer is. It is empty if the headline doesn't say that.
 */
export function headlineParts(headline: string): { place: string; stage: string; score: string } {
  const [, place, stage, score] = /^(.*?)(Running, |Round \d, |Tee time: |$)(.*)$/s.exec(headline)!
  return { place: place!, stage: stage!, score: score! }
}

/** Turns a rank into "1st" or "2nd". Ranks with more than two digits, and other texts, stay as they are. */
export function nth(rank: Text): string {
  const text = trimmed(rank)
  if (!/^-?\d+$/.test(text) || text.length > 2) return text
  const isTeen = Math.floor(Number(text) / 10) === 1
  return text + ((!isTeen && { 1: 'st', 2: 'nd', 3: 'rd' }[text.slice(-1)]) || 'th')
}

/**
 * Formats today's dates as "7:05 pm", or "Today" if there is no time. Other dates are "Thu" or "Apr 6". With
 * "datetime" the time is always added. No screen uses it so far.
 */
export function startDate(date: string | undefined, format: 'short' | 'datetime' = 'short'): string {
  const start = useDateService().localize(date)
  if (!start) return ''
  const [hours, minutes] = [start.getHours(), start.getMinutes()]
  const half = hours < 12 ? 'am' : 'pm'
  const time = hours || minutes ? `${clockHour(start)}${minutes ? `:${twoDigits(minutes)}` : ''} ${half}` : ''
  const now = new Date()
  const isToday = sameDay(start, now)
  if (isToday && time && format === 'short') return time
  const isNear = start > now && start.getTime() - now.getTime() < 6 * DAY
  const day = isToday ? 'Today' : isNear ? weekday(start) : `${monthName(start)} ${start.getDate()}`
  return format === 'datetime' && time ? `${day} ${time}` : day
}

interface Sortable {
  stats?: unknown
  [field: string]: unknown
}

const NUMBER = /^-?\d+(,\d+)*(\.\d+)?$/

/**
 * Sorts entries in place by statistics or fields, for example "Points,salary". The highest value comes first. A "-"
 * or "!" before a name reverses its order. No screen uses it so far.
 */
export function orderByStat<T extends Sortable>(entries: T[], keys: string | string[], reverse = false): T[] {
  if (!Array.isArray(entries) || entries.length < 2 || !keys.length) return entries
  const orders = (typeof keys === 'string' ? keys.split(/,\s*/) : keys).map((key) =>
    /^[-!]/.test(key) ? { key: key.slice(1), sign: 1 } : { key, sign: -1 },
  )
  entries.sort((a, b) => {
    for (const { key, sign } of orders) {
      const order = compare(valueOf(a, key), valueOf(b, key))
      if (order) return order * sign
    }
    return 0
  })
  return reverse ? entries.reverse() : entries
}

function valueOf(entry: Sortable, key: string): unknown {
  const stats = list(entry.stats) as { abbr?: string; value?: unknown }[]
  return stats.findLast(({ abbr, value }) => abbr === key && value !== undefined)?.value ?? entry[key]
}

function compare(a: unknown, b: unknown): number {
  if (a === b) return 0
  if (a === undefined || a === null) return -1
  if (b === undefined || b === null) return 1
  const [first, second] = [String(a), String(b)]
  if (NUMBER.test(first) && NUMBER.test(second)) return numberOf(first) - numberOf(second)
  return first.toLowerCase() < second.toLowerCase() ? -1 : Number(first.toLowerCase() > second.toLowerCase())
}

const numberOf = (text: string) => amount(text.replaceAll(',', ''))
