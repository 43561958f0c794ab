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
/**
 * A device clock that differs from the server's by more than this is set wrong, unless the device is in a time zone
 * that is so far away.
 */
const LIMIT = 13 * HOUR
/** The servers use US Pacific time, which is this far behind UTC in summer and in winter. */
const SERVER_BEHIND = [7 * HOUR, 8 * HOUR]

/** A server date as text, or already parsed. */
export type ServerDate = string | Date | null | undefined

type Format = 'iso' | 'mon' | 'day' | 'time'

/**
 * The server sends dates in its own local time, without a time zone. `parse` returns a `Date` that shows the same day
 * and hour on this device. So compare it with `now()` of this service, never with `Date.now()`.
 */
export const useDateService = defineStore('DateService', () => {
  const settings = useSettingsService()
  /** Device time minus server time, in ms. */
  const offset = ref(storedOffset() ?? 0)
  listen('app:started', () => {
    offset.value = storedOffset() ?? offset.value
  })

  function storedOffset(): number | undefined {
    const stored = parseInt(String(settings.get('tzdiff')), 10)
    return Number.isNaN(stored) ? undefined : stored
  }

  /** Calculates `offset` anew from the server time in a reply. */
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

  /** Milliseconds until the date; negative once it has passed, and 0 when it can't be read. */
  const diff = (date: ServerDate): number => (parse(date)?.getTime() ?? NaN) - serverTime() || 0

  /**
   * Milliseconds until the next start or end of one of these windows; false when all are over. An entry may itself be
   * a list of windows. Missing entries are skipped.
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

  /** The same moment in the device's time zone. A date without a time stays the same day. */
  function localize(date: ServerDate): Date | undefined {
    const reading = parse(date)
    if (!reading) return undefined
    const hasTime = reading.getHours() || reading.getMinutes() || reading.getSeconds()
    return hasTime ? new Date(reading.getTime() + offset.value) : reading
  }

  /**
   * The date in the device's time zone. With a format name: in that format. Without: a phrase such as " in 20
   * minutes", which begins with a blank.
   */
  function format(date: ServerDate, name?: Format): string {
    const reading = localize(date)
    if (!reading) return ''
    if (name) return formats[name](reading)
    return relativePhrase(reading, date instanceof Date || String(date).includes(':'))
  }

  return { offset, now, getTodaysDate, parse, set, between, diff, next, localize, format }
})

/** Does the device's time zone explain the difference, as in Tokyo or Sydney? */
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

/** Returns `undefined` for a missing date, and an invalid `Date` for a text that isn't one. */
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
  // Ignore a time zone in the text: the servers always mean their own clock.
  const [year, month, day, ...time] = fields.slice(1).map((field) => Number(field ?? 0))
  const [hour = 0, minute = 0, second = 0, millisecond = 0] = time
  return new Date(year!, month! - 1, day, hour, minute, second, millisecond)
}
