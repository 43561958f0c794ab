import { defineStore } from 'pinia'
import { ref } from 'vue'
import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { isRecord } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { clockHour, HOUR, isoDay, monthName, twoDigits, weekday } from './calendar'
import { relativePhrase } from './relativePhrase'

const log = logger('DateService')

const HALF_HOUR = HOUR / 2
/** A device further from the server's clock than this counts as set wrong, unless it stands in a zone so far away. */
const LIMIT = 13 * HOUR
/** The servers stand on the Pacific coast of the US: so far behind UTC in summer, and in winter. */
const SERVER_BEHIND = [7 * HOUR, 8 * HOUR]

/** A server date text, or one that was parsed before. */
type ServerDate = string | Date | null | undefined

type Format = 'iso' | 'mon' | 'day' | 'time'

/**
 * Every date of the servers is a wall-clock reading of their own zone, without a zone mark. Here it is
 * a `Date` whose fields, read in the device's zone, show that reading. Compare it with `now()`, never
 * with the device's clock.
 */
export const useDateService = defineStore('DateService', () => {
  const settings = useSettingsService()
  /** Device time minus server reading. */
  const offset = ref(storedOffset() ?? 0)
  listen('app:started', () => {
    offset.value = storedOffset() ?? offset.value
  })

  function storedOffset(): number | undefined {
    const stored = parseInt(String(settings.get('tzdiff')), 10)
    return Number.isNaN(stored) ? undefined : stored
  }

  /** Learns from a reply's `current` how far the device stands from the server. */
  function set(current: ServerDate): void {
    const device = Date.now()
    const difference = device - (parse(current)?.getTime() ?? NaN)
    if (Number.isNaN(difference)) return
    const isWrong = Math.abs(difference) >= LIMIT && !isFarAway(difference)
    if (isWrong) log.debug(`[DATE] ERROR: Too big (${difference})`)
    const learned = isWrong ? 0 : Math.round(difference / HALF_HOUR) * HALF_HOUR || 0
    if (learned === offset.value) return
    offset.value = learned
    settings.set('tzdiff', learned)
    log.debug(`[DATE] Time zone offset: ${(learned / HOUR).toFixed(1)} hour(s) (${learned})`)
    if (!settings.paused) broadcast('event:newtime')
  }

  const serverTime = () => Date.now() - offset.value
  const now = () => new Date(serverTime())
  const getTodaysDate = () => isoDay(now())

  function between(start: ServerDate, end: ServerDate): boolean {
    const [from, to] = [parse(start), parse(end)]
    return !!from && !!to && from.getTime() <= serverTime() && serverTime() <= to.getTime()
  }

  /** Milliseconds until the date, negative once it has passed; 0 without a readable one. */
  const diff = (date: ServerDate): number => (parse(date)?.getTime() ?? NaN) - serverTime() || 0

  /**
   * Milliseconds until the next start or end of the given windows, false when all have passed. An entry
   * may itself be a list of windows; missing ones are skipped.
   */
  function next(windows: unknown): number | false {
    const waits = Object.values(windows ?? {}).flatMap((entry): number[] => {
      if (Array.isArray(entry)) return isRecord(entry[0]) ? [next(entry) || 0] : []
      if (!isRecord(entry)) return []
      return [entry.START_DATE, entry.END_DATE].map((date) => (date ? diff(date as ServerDate) : 0))
    })
    const ahead = waits.filter((wait) => wait > 0)
    return ahead.length > 0 && Math.min(...ahead)
  }

  /** The same moment on the device's clock. A day without a time of day stays that day. */
  function localize(date: ServerDate): Date | undefined {
    const reading = parse(date)
    if (!reading) return undefined
    const hasTime = reading.getHours() || reading.getMinutes() || reading.getSeconds()
    return hasTime ? new Date(reading.getTime() + offset.value) : reading
  }

  /** The device's reading in a named format, else as a phrase that begins with a blank. */
  function format(date: ServerDate, name?: Format): string {
    const reading = localize(date)
    if (!reading) return ''
    if (name) return formats[name](reading)
    return relativePhrase(reading, date instanceof Date || String(date).includes(':'))
  }

  return { offset, now, getTodaysDate, parse, set, between, diff, next, localize, format }
})

/** The device's own time zone explains the difference: Tokyo, Sydney. */
function isFarAway(difference: number): boolean {
  const ahead = -new Date().getTimezoneOffset() * 60_000
  return SERVER_BEHIND.some((behind) => Math.abs(difference - ahead - behind) <= HALF_HOUR)
}

const formats: Record<Format, (date: Date) => string> = {
  iso: (date) =>
    `${isoDay(date)} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':')}`,
  mon: monthName,
  day: weekday,
  time(date) {
    if (date.getHours() === 0) return 'midnight'
    if (date.getHours() === 12) return 'noon'
    return `${clockHour(date)}:${twoDigits(date.getMinutes())} ${date.getHours() < 12 ? 'am' : 'pm'}`
  },
}

/** Nothing for a missing date, an invalid `Date` for a text that is none. */
function parse(date: ServerDate): Date | undefined {
  if (date instanceof Date) return date
  if (date === null || date === undefined) log.warn('[DATE] No date value provided to parse.')
  if (!date) return undefined
  const text = String(date)
    .replace(' ', 'T')
    .replace(/^(\d{4})(\d\d)(\d\d)T/, '$1-$2-$3T')
  const fields =
    /^(\d{4})\D(\d\d)\D(\d\d)T(\d\d):(\d\d)(?::(\d\d)(?:\.(\d{3}))?)?/.exec(text) ??
    /^(\d{4})\D(\d\d)\D(\d\d)(?!\d)/.exec(text)
  if (!fields) return new Date(text)
  // A zone mark is ignored: the servers mean their own clock, whatever they write.
  const [year, month, day, ...time] = fields.slice(1).map((field) => Number(field ?? 0))
  const [hour = 0, minute = 0, second = 0, millisecond = 0] = time
  return new Date(year!, month! - 1, day, hour, minute, second, millisecond)
}
