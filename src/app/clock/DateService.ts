import { defineStore } from 'pinia'
import { ref } from 'vue'
import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { isRecord } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { clockHour, HOUR, isoDay, MINUTE, monthName, twoDigits, weekday } from './calendar'
import { relativePhrase } from './relativePhrase'

const log = logger('DateService')

const HALF_HOUR = HOUR / 2
/**
 * If the device's clock differs from the server's by more than this, one of the two is wrong, unless the device is in a
 * time zone that is so far away.
 */
const LIMIT = 13 * HOUR
/** After this many replies in a row that agree, the device's clock is the wrong one. */
const ENOUGH = 3
/** The app is told of a corrected clock only if the correction is at least this large, in ms. */
const NOTICEABLE = 10_000

/** A server date as text, or already parsed. */
export type ServerDate = string | Date | null | undefined

type Format = 'iso' | 'mon' | 'day' | 'time'

/**
 * The server sends dates in its own local time, without a time zone. `parse` returns a `Date` that shows the same day
 * and hour on this device. So compare it with `now()` of this service, never with `Date.now()`.
 */
export const useDateService = defineStore('DateService', () => {
  const settings = useSettingsService()
  /** The time zones' part of `difference`, in half hours. Dates are shown with it. */
  const offset = ref(stored('tzdiff') ?? 0)
  /** Device time minus server time, in ms. It decides what is open, also if the device's clock is wrong. */
  const difference = ref(stored('clockdiff') ?? offset.value)
  listen('app:started', () => {
    offset.value = stored('tzdiff') ?? offset.value
    difference.value = stored('clockdiff') ?? offset.value
  })

  function stored(key: 'tzdiff' | 'clockdiff'): number | undefined {
    const value = parseInt(String(settings.get(key)), 10)
    return Number.isNaN(value) ? undefined : value
  }

  /** Compares the clocks. `current` is the server time in a reply, and `asked` is the device time of its request. */
  function set(current: ServerDate, asked = Date.now()): void {
    const arrived = Date.now()
    const found = arrived - (parse(current)?.getTime() ?? NaN)
    if (Number.isNaN(found) || !isCredible(found)) return
    const before = difference.value
    // The server wrote `current`, without the fraction of a second, at some time between `asked` and `arrived`.
    const earliest = found - (arrived - asked) - 1000
    if (before > found || before <= earliest) difference.value = found
    const learned = isLikely(found)
      ? Math.round(found / HALF_HOUR) * HALF_HOUR || 0
      : aheadOfServer(new Date())
    const isNewZone = learned !== offset.value
    if (isNewZone) {
      offset.value = learned
      settings.set('tzdiff', learned)
      log.debug(`[DATE] Time zone offset: ${(learned / HOUR).toFixed(1)} hour(s) (${learned})`)
    }
    if (!isNewZone && Math.abs(difference.value - before) < NOTICEABLE) return
    // After a restart, too few replies may come to correct a wrong date again.
    settings.set('clockdiff', difference.value)
    broadcast('event:newtime')
  }

  /** The last difference that was too large, and the number of replies in a row that had it. */
  let doubt = { found: NaN, replies: 0 }

  /** A single reply with a strange time may be an old one. */
  function isCredible(found: number): boolean {
    const isLike = (other: number) => Math.abs(found - other) < MINUTE
    if (isLikely(found) || isLike(difference.value)) {
      doubt.replies = 0
      return true
    }
    doubt = { found, replies: isLike(doubt.found) ? doubt.replies + 1 : 1 }
    log.debug(`[DATE] ERROR: Too big (${found})`)
    return doubt.replies >= ENOUGH
  }

  const serverTime = () => Date.now() - difference.value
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
    if (!reading.getHours() && !reading.getMinutes() && !reading.getSeconds()) return reading
    const moment = reading.getTime() + offset.value
    // By then, daylight saving time may have begun or ended on one of the clocks.
    return new Date(moment + aheadOfServer(new Date(moment)) - aheadOfServer(new Date()))
  }

  /**
   * The date in the device's time zone. With a format name: in that format. Without: a phrase such as " in 20
   * minutes", which begins with a blank.
   */
  function format(date: ServerDate, name?: Format): string {
    const reading = localize(date)
    if (!reading) return ''
    if (name) return formats[name](reading)
    const hasTime = date instanceof Date || String(date).includes(':')
    return relativePhrase(reading, hasTime, new Date(serverTime() + offset.value))
  }

  return { offset, now, getTodaysDate, parse, set, between, diff, next, localize, format }
})

/** The hour on the servers' clocks, which show US Pacific time. */
const serverHour = new Intl.DateTimeFormat('en-US', {
  timeZone: 'America/Los_Angeles',
  hour: 'numeric',
  hourCycle: 'h23',
})

/** How many ms the device's time zone is ahead of the servers' at this moment. */
function aheadOfServer(at: Date): number {
  if (Number.isNaN(at.getTime())) return 0
  const behind = (24 + at.getUTCHours() - Number(serverHour.format(at))) % 24
  return behind * HOUR - at.getTimezoneOffset() * MINUTE
}

const isLikely = (difference: number): boolean =>
  Math.abs(difference) < LIMIT || Math.abs(difference - aheadOfServer(new Date())) <= HALF_HOUR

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
