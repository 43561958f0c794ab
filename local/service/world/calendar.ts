import type { Period, Wall, Window, World } from '../types'

export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR
export const WEEK = 7 * DAY
const YEAR = 52 * WEEK

/** Regular periods and playoff rounds. */
export const SEASON = 18
export const ROUNDS = 3
export const LAST = SEASON + ROUNDS

const pacific = new Intl.DateTimeFormat('en-US', {
  timeZone: 'America/Los_Angeles',
  hourCycle: 'h23',
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  hour: 'numeric',
})

export function now(world: Pick<World, 'clock'>): Wall {
  const real = moment()
  return world.clock ? world.clock.wall + real - world.clock.real : real + zoneOffset(real)
}

let held: number | null = null

/** The clock stands still while a reply is made, so that all its figures belong to the same moment. */
export function moment(): number {
  if (held === null) {
    held = Date.now()
    queueMicrotask(() => (held = null))
  }
  return held
}

let zone = { hour: NaN, offset: 0 }

/** Cached, because one reply asks for it thousands of times and it changes only twice a year. */
function zoneOffset(real: number): number {
  const hour = Math.floor(real / HOUR)
  if (hour !== zone.hour) {
    const parts = pacific.formatToParts(hour * HOUR).map(({ type, value }) => [type, Number(value)])
    const { year, month, day, hour: hours } = Object.fromEntries(parts)
    zone = { hour, offset: Date.UTC(year, month - 1, day, hours) - hour * HOUR }
  }
  return zone.offset
}

/** "2026-06-12 14:05:00" */
export function text(wall: Wall): string {
  return new Date(wall).toISOString().slice(0, 19).replace('T', ' ')
}

/** "2026-06-12 14:05" */
export function shortText(wall: Wall): string {
  return text(wall).slice(0, 16)
}

/** Reads both forms of `text`, and a day alone; NaN for anything else. */
export function wall(text: string): Wall {
  const form = /^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/
  return form.test(text) ? Date.parse(`${text.replace(' ', 'T')}${text.length === 10 ? '' : 'Z'}`) : NaN
}

export function isOpen(window: Window | null | undefined, at: Wall): boolean {
  return !!window && window.start <= at && at <= window.end
}

// ---------------------------------------------------------------- scenes

const DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun']

/** A moment of the season, relative to the Monday of its first week. */
function on(period: number, day: string, hour: number, minute = 0): number {
  return (period - 1) * WEEK + DAYS.indexOf(day) * DAY + hour * HOUR + minute * MINUTE
}

const FIRST_SCORING = on(1, 'Thu', 5)
const REGISTRATION = { start: -49 * DAY + 9 * HOUR, end: on(15, 'Thu', 5) }
const UPGRADE = { start: -21 * DAY, end: 162 * DAY - 1000 }
const LAST_TRADING = on(LAST, 'Thu', 5)
const NEW_SEASON = LAST_TRADING + 35 * DAY

interface Scene {
  /** Shown on the controls' page. */
  about: string
  /** The moment of the season that is "now". */
  at: number
  /** Changes of this scene to the usual calendar. */
  change?: (periods: Period[], monday: Wall) => void
}

export const scenes: Record<string, Scene> = {
  announced: {
    about: 'Before the season. New teams can sign up, and pick golfers later.',
    at: FIRST_SCORING - 40 * DAY,
    change: pickFrom(FIRST_SCORING - 30 * DAY),
  },
  picking: {
    about: 'Three days before the first week. New teams can pick their golfers.',
    at: FIRST_SCORING - 3 * DAY,
    change: pickFrom(FIRST_SCORING - 30 * DAY),
  },
  'last-days': { about: 'New teams can sign up for five more days.', at: REGISTRATION.end - 5 * DAY },
  'last-hours': { about: 'New teams can sign up for three more hours.', at: REGISTRATION.end - 3 * HOUR },
  trading: { about: 'Tuesday of week 13. Lineups can be changed, nobody plays.', at: on(13, 'Tue', 14, 5) },
  'free-trading': {
    about: 'Tuesday of week 13. Lineups can be changed, and trades cost nothing.',
    at: on(13, 'Tue', 14, 5),
    change: (periods) => (periods[12]!.free = true),
  },
  closing: { about: 'Thursday of week 13. Trading closes in 20 minutes.', at: on(13, 'Thu', 4, 40) },
  live: { about: 'Friday afternoon of week 12. Golfers are playing.', at: on(12, 'Fri', 14, 5) },
  'between-rounds': { about: 'Friday night of week 12. Play goes on tomorrow.', at: on(12, 'Fri', 21, 30) },
  flex: {
    about: 'Golfers are playing, and those who have not started can still be traded.',
    at: on(12, 'Thu', 10, 30),
    change: (periods) => (periods[11]!.trading.end = periods[11]!.scoring.end),
  },
  'between-periods': {
    about: 'Monday. Week 12 is over, and trading for week 13 has not opened.',
    at: on(13, 'Mon', 6),
  },
  'report-late': {
    about: 'Scoring has begun, and the server still has the reports of the week before.',
    at: on(12, 'Thu', 5, 10),
  },
  'playoff-trading': {
    about: 'Lineups for the first playoff round can be changed.',
    at: on(19, 'Tue', 14, 5),
  },
  'playoffs-1': { about: 'The first playoff round is being played.', at: on(19, 'Fri', 14, 5) },
  'playoffs-2': { about: 'The second playoff round is being played.', at: on(20, 'Fri', 14, 5) },
  'playoffs-3': { about: 'The last playoff round is being played.', at: on(21, 'Fri', 14, 5) },
  overlap: {
    about: 'Two playoff rounds are being scored at once, since rain delayed the first.',
    at: on(20, 'Fri', 14, 5),
    change: (periods) => (periods[18]!.scoring.end = periods[19]!.scoring.end),
  },
  'off-season': { about: 'The season is over.', at: LAST_TRADING + 20 * DAY },
  'new-season': { about: 'Sign-up for the next season has opened.', at: NEW_SEASON + DAY },
  canceled: { about: 'The game was canceled: the server sends an empty record.', at: on(12, 'Fri', 14, 5) },
}

function pickFrom(start: number) {
  return (periods: Period[], monday: Wall) => {
    periods[0]!.trading.start = monday + start
  }
}

/** The Monday on which the season must begin, so that the scene is now. */
export function seasonStart(scene: string, at: Wall): Wall {
  const start = Math.floor(at / MINUTE) * MINUTE - scenes[scene]!.at
  // The app reads a window that opens at exactly midnight as a whole day, so avoid that.
  return start % HOUR === 0 && start % DAY !== 0 ? start - MINUTE : start
}

/** The windows of a season, without its tournaments. */
export function periodsOf(scene: string, monday: Wall): Period[] {
  const window = (from: number, to: number): Window => ({ start: monday + from, end: monday + to })
  const periods = Array.from({ length: LAST }, (_, index): Period => {
    const number = index + 1
    return {
      number,
      round: Math.max(0, number - SEASON),
      trading: window(on(number, 'Mon', 12), on(number, 'Thu', 5)),
      scoring: window(on(number, 'Thu', 5), on(number + 1, 'Mon', 0) - 1000),
      tournaments: [],
      free: false,
    }
  })
  scenes[scene]!.change?.(periods, monday)
  return periods
}

// ---------------------------------------------------------------- windows

/** When new teams can sign up; null if that isn't planned. */
export function registrationWindow(world: World): (Window & { picks: Wall }) | null {
  const { monday, scene, periods, switches } = world
  if (scene === 'off-season' && !switches.registration) return null
  const coming = nextSeason(world)
  const window = {
    start: monday + (coming ? NEW_SEASON : REGISTRATION.start),
    end: monday + (coming ? YEAR : 0) + REGISTRATION.end,
  }
  return {
    ...switched(window, switches.registration, now(world)),
    picks: (coming ?? periods[0]!).trading.start,
  }
}

/** Upgrades of teams, and season passes. */
export function upgradeWindow(world: World): Window {
  const { monday, switches } = world
  const window = { start: monday + UPGRADE.start, end: monday + UPGRADE.end }
  return switched(window, switches.upgrade, now(world))
}

/** Forces a window open or closed. */
function switched({ start, end }: Window, isOpen: boolean | null, at: Wall): Window {
  if (isOpen === null) return { start, end }
  const today = Math.floor(at / DAY) * DAY
  if (!isOpen) return { start, end: Math.min(end, today - 1000) }
  return { start: Math.min(start, today - 15 * HOUR), end: Math.max(end, today + 30 * DAY + 5 * HOUR) }
}

/** The first period of the season to come, once its registration has opened. */
export function nextSeason(world: World): Period | null {
  if (world.scene !== 'new-season') return null
  return periodsOf('live', world.monday + YEAR)[0]!
}

export function isRegistration(world: World): boolean {
  return isOpen(registrationWindow(world), now(world))
}

export function isUpgrade(world: World): boolean {
  return isOpen(upgradeWindow(world), now(world))
}

// ---------------------------------------------------------------- periods

export function periodOf(world: World, number: number): Period | undefined {
  return world.periods[number - 1]
}

/** The period that is being scored, or the last one; 0 before the season. If two are being scored, the later one. */
export function currentPeriod(world: World): number {
  const at = now(world)
  return world.periods.findLast((period) => period.scoring.start <= at)?.number ?? 0
}

/** Whether the period is being scored right now. */
export function isScoring(world: World, number: number): boolean {
  return isOpen(periodOf(world, number)?.scoring, now(world))
}

export function hasEnded(world: World, number: number): boolean {
  return periodOf(world, number)!.scoring.end < now(world)
}

/** The latest period with a finished report. One behind while reports are late. */
export function reportPeriod(world: World): number {
  return currentPeriod(world) - (world.scene === 'report-late' ? 1 : 0)
}

/** The period for which lineups may be changed now. */
export function tradingPeriod(world: World): Period | null {
  const at = now(world)
  return world.periods.find((period) => isOpen(period.trading, at)) ?? null
}

/** The period whose lineup a member sees: the one open for trading, the next one to open, or the last. */
export function lineupPeriod(world: World): number {
  const at = now(world)
  return world.periods.find((period) => period.trading.end >= at)?.number ?? LAST
}
