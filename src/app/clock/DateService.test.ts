/*
 * Checks how server dates become device dates and phrases, and how replies correct the clock. A
 * test sets the fake device clock, may pass a server time to `set`, and then reads the offset, the
 * current time or a text. Where no server time is passed, both clocks count as equal. A new Pinia
 * stands for a restart: the service is created again and has to get its differences from the
 * settings.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { broadcast, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { relative, toTodaysDate } from './dateFilters'
import { useDateService } from './DateService'

const HOUR = 3_600_000
const AFTERNOON = '2023-08-23 14:00:00'

/** A `Date` that shows this time in the device's own time zone. */
const reading = (text: string) => new Date(text.replace(' ', 'T'))
const deviceShows = (text: string) => vi.setSystemTime(reading(text))

beforeEach(() => void vi.useFakeTimers({ now: reading(AFTERNOON) }))
afterEach(() => void vi.useRealTimers())

/**
 * The tests change the time zone of the whole process. A variable that was unset has to be
 * deleted, because assigning `undefined` would store the text "undefined".
 */
const home = process.env.TZ
afterAll(() => {
  if (home === undefined) delete process.env.TZ
  else process.env.TZ = home
})

// Each time zone with its hours ahead of UTC in August. The test checks them, to be sure that the time zone has
// changed.
describe.each([
  ['America/Denver', -6],
  ['Europe/London', 1],
  ['Asia/Tokyo', 9],
])('in %s', (zone, ahead) => {
  beforeEach(() => {
    process.env.TZ = zone
    // The clock must be set again after the change of zone, since `reading` builds a local time
    // and the same text now means another moment.
    deviceShows(AFTERNOON)
    // `getTimezoneOffset` counts the minutes behind UTC, hence the minus sign: Denver at -6 gives
    // 360.
    expect(new Date().getTimezoneOffset()).toBe(-60 * ahead)
  })

  // Several rows sit on a limit. Exactly seven days ahead, `format` already names the date, while
  // the two filters still use the weekday and the number of days. At 8:58 the phrase says 8:55,
  // because rounding to five minutes stops at 55 and must not reach the next hour.
  it.each([
    // device time, server date, phrase, short date, distance
    [AFTERNOON, '2023-08-23 13:59:00', ' 1 minute ago', '1:59 PM', '1 minute ago'],
    [AFTERNOON, '2023-08-23 14:00:20', ' in 0 minutes', '2:00 PM', '0 minutes later'],
    [AFTERNOON, '2023-08-23 14:59:40', ' in 60 minutes', '2:59 PM', '60 minutes later'],
    [AFTERNOON, '2023-08-24 05:00:00', ' in 15 hours', 'Thu 5am', '15 hours later'],
    [AFTERNOON, '2023-08-24 09:00:00', ' at 9 AM tomorrow', 'Thu 9am', 'tomorrow'],
    [AFTERNOON, '2023-08-24 08:58:00', ' at 8:55 AM tomorrow', 'Thu 8am', 'tomorrow'],
    [AFTERNOON, '2023-08-22 15:00:00', ' at 3 PM yesterday', 'Tue 3pm', 'yesterday'],
    [AFTERNOON, '2023-08-26 10:00:00', ' Sat at 10AM', 'Sat 10am', '3 days later'],
    [AFTERNOON, '2023-08-26', ' Sat', 'Saturday', '2 days later'],
    [AFTERNOON, '2023-08-21 10:00:00', ' Mon at 10AM', 'Mon 10am', '2 days ago'],
    [AFTERNOON, '2023-08-23', ' tonight', 'Today', '12 AM today'],
    [AFTERNOON, '2023-08-30 14:00:00', ' Aug 30th', 'Wed 2pm', '7 days later'],
    [AFTERNOON, '2023-09-04 12:00:00', ' Sep 4th', 'Sep 4', 'Sep 4th'],
    [AFTERNOON, '2023-08-11 12:00:00', ' Aug 11th', 'Aug 11', 'Aug 11th'],
    [AFTERNOON, '2023-07-22 12:00:00', ' Jul 22nd', 'Jul 22', 'Jul 22nd'],
    ['2023-08-23 02:00:00', '2023-08-23 23:30:00', ' at 11:30 PM today', '11:30 PM', '22 hours later'],
    ['2023-08-23 02:00:00', '2023-08-23 23:59:00', ' at 11:55 PM today', '11:59 PM', '23 hours later'],
    ['2023-08-23 03:00:00', '2023-08-24 00:00:00', ' tonight at midnight', 'Thursday', 'tomorrow'],
    ['2023-08-23 03:00:00', '2023-08-24', ' tonight', 'Thursday', 'tomorrow'],
    ['2023-08-23 01:00:00', '2023-08-23 23:50:00', ' at 11:50 PM today', '11:50 PM', '24 hours later'],
  ])('at %s, %s reads "%s"', (now, date, phrase, short, distance) => {
    deviceShows(now)
    expect([useDateService().format(date), toTodaysDate(date), relative(date)]).toEqual([
      phrase,
      short,
      distance,
    ])
  })

  // A zone in the text is ignored, so "10:15:30+02:00" stays 10:15:30. The expected values all
  // carry a time, because JavaScript reads a text with only a date as UTC, not as local time.
  it.each([
    ['2023-08-23T10:15:30.250Z', '2023-08-23T10:15:30.250'],
    ['2023-08-23 10:15:30+02:00', '2023-08-23T10:15:30'],
    ['2023/08/23 10:15', '2023-08-23T10:15'],
    ['20230823 10:15:00', '2023-08-23T10:15'],
    ['2023-08-23', '2023-08-23T00:00'],
  ])('parses %s', (text, fields) => {
    expect(useDateService().parse(text)).toEqual(new Date(fields))
  })

  it('shows a server date on the device three hours ahead, but leaves days alone', () => {
    const dates = useDateService()
    deviceShows('2023-08-23 13:15:20')
    dates.set('2023-08-23 10:15:00')
    // The clocks differ by 3:00:20. The current time uses that exact difference, whereas the dates
    // below are moved by the rounded three hours.
    expect(dates.now()).toEqual(reading('2023-08-23 10:15:00'))
    expect(dates.format('2023-08-24 16:00:00', 'iso')).toBe('2023-08-24 19:00:00')
    // Exactly midnight counts as a day without a time and isn't moved. One second later it is a
    // time.
    expect(dates.format('2023-08-24 00:00:00', 'iso')).toBe('2023-08-24 00:00:00')
    expect(dates.format('2023-08-24 00:00:01', 'iso')).toBe('2023-08-24 03:00:01')
    deviceShows('2023-08-24 02:59:00')
    // 02:59:00 less 3:00:20 is 23:58:40 on the day before.
    expect(dates.getTodaysDate()).toBe('2023-08-23')
  })
})

// The offset is rounded to half hours, and a tie goes up: 15 minutes become 30, but -15 become 0.
// That zero must not be -0, which `toBe` tells apart from 0. Thirteen hours are no longer below
// the limit, so a single such reply changes nothing.
it.each([
  // minutes that the device is ahead, offset in minutes
  [15, 30],
  [-15, 0],
  [44, 30],
  [45, 60],
  [12 * 60 + 59, 13 * 60],
  [13 * 60, 0],
  [-13 * 60, 0],
])('a device %i minutes ahead counts as %i', (ahead, offset) => {
  const dates = useDateService()
  vi.setSystemTime(reading(AFTERNOON).getTime() + ahead * 60_000)
  dates.set(AFTERNOON)
  expect(dates.offset).toBe(offset * 60_000)
})

// A difference above the limit is believed at once only if it fits the distance between the
// device's zone and US Pacific time. In August Tokyo is 16 hours ahead and Sydney 17, but London
// only 8, so 16 hours are refused there.
it.each([
  // zone, hours that the device is ahead, offset in hours
  ['Asia/Tokyo', 16, 16],
  ['Australia/Sydney', 17, 17],
  ['Asia/Tokyo', 14, 0],
  ['Europe/London', 16, 0],
])('a device in %s that is %i hours ahead counts as %i', (zone, ahead, offset) => {
  process.env.TZ = zone
  deviceShows(AFTERNOON)
  const dates = useDateService()
  vi.setSystemTime(Date.now() + ahead * HOUR)
  dates.set(AFTERNOON)
  expect(dates.offset).toBe(offset * HOUR)
})

// Between now and each deadline, one of the clocks changes. Honolulu is two hours behind the
// server on March 13 but three on March 18, so 05:00 becomes 02:00 and not 03:00. London's
// distance shrinks from eight hours to seven, and Phoenix goes from level to one hour ahead.
it.each([
  // zone, now, the server's time, a deadline on the server's clock, and the device's time then
  ['Pacific/Honolulu', '2027-03-13 12:00:00', '2027-03-13 14:00:00', '2027-03-18 05:00:00', '02:00'],
  ['Europe/London', '2026-10-23 12:00:00', '2026-10-23 04:00:00', '2026-10-29 05:00:00', '12:00'],
  ['America/Phoenix', '2026-10-30 12:00:00', '2026-10-30 12:00:00', '2026-11-05 05:00:00', '06:00'],
])('in %s, a deadline after a clock change reads as it will be', (zone, now, current, deadline, time) => {
  process.env.TZ = zone
  deviceShows(now)
  const dates = useDateService()
  dates.set(current)
  expect(dates.format(deadline, 'iso')).toBe(`${deadline.slice(0, 10)} ${time}:00`)
})

it('the exact time of the latest reply decides what is open, also on a device that is ten minutes slow', () => {
  const newtime = vi.fn()
  listen('event:newtime', newtime)
  const dates = useDateService()
  const isOpen = () => dates.between('2023-08-23 00:00:00', '2023-08-23 14:07:00')
  expect(isOpen()).toBe(true)
  dates.set('2023-08-23 14:10:00')
  expect([isOpen(), dates.format('2023-08-23 14:07:00')]).toEqual([false, ' 3 minutes ago'])
  // A slow reply fits the known time, too.
  vi.setSystemTime(Date.now() + 8000)
  // This reply alone would give a difference of -593 seconds. It took 8 seconds and its time lacks
  // the fraction of a second, so anything above -602 fits as well. The known -600 is therefore
  // kept, and no second event is sent.
  dates.set('2023-08-23 14:10:01', Date.now() - 8000)
  expect(dates.now()).toEqual(reading('2023-08-23 14:10:08'))
  expect(newtime).toHaveBeenCalledTimes(1)
})

it('believes a time that is days away only if several replies in a row have it, but then also after a restart', async () => {
  const dates = useDateService()
  await vi.advanceTimersByTimeAsync(0)
  // The matching reply in between sets the count back to zero, so the last two make only two in a
  // row. The next one is the third and is believed.
  for (const current of ['2023-08-21 14:00:00', AFTERNOON, '2023-08-21 14:00:00', '2023-08-21 14:00:00'])
    dates.set(current)
  expect(dates.getTodaysDate()).toBe('2023-08-23')
  dates.set('2023-08-21 14:00:00')
  expect(dates.getTodaysDate()).toBe('2023-08-21')
  await vi.advanceTimersByTimeAsync(50)

  setActivePinia(createPinia())
  const restarted = useDateService()
  await vi.advanceTimersByTimeAsync(0)
  expect(restarted.getTodaysDate()).toBe('2023-08-21')
  // A difference within the limit needs no repetition, so one reply is enough to return.
  restarted.set(AFTERNOON)
  expect(restarted.getTodaysDate()).toBe('2023-08-23')
})

it('reports a new offset once, and remembers it after a restart', async () => {
  const newtime = vi.fn()
  listen('event:newtime', newtime)
  const dates = useDateService()
  await vi.advanceTimersByTimeAsync(0)
  deviceShows('2023-08-23 17:00:00')
  dates.set(AFTERNOON)
  // The same difference again brings neither a new offset nor a noticeable correction, so `set`
  // stops before the event.
  dates.set(AFTERNOON)
  expect(newtime).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(50)

  setActivePinia(createPinia())
  // At first the restarted service knows no stored offset. It reads the settings again on
  // `app:started`.
  expect(useDateService().offset).toBe(0)
  await vi.advanceTimersByTimeAsync(0)
  expect(useDateService().offset).toBe(3 * HOUR)
})

it('finds the next start or end among windows and lists of windows', () => {
  const dates = useDateService()
  const trading = { START_DATE: '2023-08-21 12:00:00', END_DATE: '2023-08-24 05:00:00' }
  const scoring = [
    { PERIOD: 1, START_DATE: '2023-08-24 05:00:00', END_DATE: '2023-08-27 23:59:59' },
    { PERIOD: 2, START_DATE: '2023-08-31 05:00:00', END_DATE: '2023-09-03 23:59:59' },
  ]
  // The start of `trading` has passed and doesn't count. Its end and the first start in `scoring`
  // are both 15 hours away.
  expect(dates.next([trading, undefined, scoring])).toBe(15 * HOUR)
  deviceShows('2023-08-24 06:00:00')
  // This is the end of period 1, in 3 days, 17:59:59.
  expect(dates.next([trading, undefined, scoring])).toBe(323_999_000)
  // `next` looks at the values of its argument. Those of a single window are texts, not windows,
  // so it has to be wrapped in a list.
  expect(dates.next(trading)).toBe(false)
  deviceShows('2023-08-24 05:00:00')
  // At the very end nothing lies ahead any more, though `between` still includes that moment.
  expect(dates.next([trading])).toBe(false)
  expect(dates.between(trading.START_DATE, trading.END_DATE)).toBe(true)
  expect(dates.between(trading.END_DATE, '')).toBe(false)
})

it('accepts missing dates and texts that are no dates', () => {
  const dates = useDateService()
  expect([dates.parse(undefined), dates.parse(''), dates.localize('')]).toEqual([
    undefined,
    undefined,
    undefined,
  ])
  expect([dates.diff(''), dates.diff('soon'), dates.format(null)]).toEqual([0, 0, ''])
  // An unreadable server time is dropped before anything is changed or stored.
  dates.set('soon')
  expect(dates.offset).toBe(0)
  broadcast('app:started')
  expect(useSettingsService().get('tzdiff')).toBeUndefined()
})
