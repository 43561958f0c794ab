import type { Period, Team, Wall, Window, World } from '../types'

export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR
export const WEEK = 7 * DAY
const YEAR = 52 * WEEK

/** The season has 18 weeks, then 3 playoff rounds. Periods are counted from 1 to 21. */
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

/**
 * Returns the current time. While a reply is made, the time stands still, so that all numbers in the reply belong to
 * the same moment.
 */
export function moment(): number {
  if (held === null) {
    held = Date.now()
    queueMicrotask(() => (held = null))
  }
  return held
}

let zone = { hour: NaN, offset: 0 }

/**
 * Returns the difference between the server's time and UTC, in ms. It is cached, because each reply needs it
 * thousands of times.
 */
function zoneOffset(real: number): number {
  const hour = Math.floor(real / HOUR)
  if (hour !== zone.hour) {
    const parts = pacific.formatToParts(hour * HOUR).map(({ type, value }) => [type, Number(value)])
    const { year, month, day, hour: hours } = Object.fromEntries(parts)
    zone = { hour, offset: Date.UTC(year, month - 1, day, hours) - hour * HOUR }
  }
  return zone.offset
}

/** Writes a time as "2026-06-12 14:05:00". */
export function text(wall: Wall): string {
  return new Date(wall).toISOString().slice(0, 19).replace('T', ' ')
}

/** Writes a time as "2026-06-12 14:05". */
export function shortText(wall: Wall): string {
  return text(wall).slice(0, 16)
}

/**
 * Reads a time such as "2026-06-12 14:05", with or without seconds, or a day without a time. Returns NaN for anything
 * else.
 */
export function wall(text: string): Wall {
  const form = /^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/
  return form.test(text) ? Date.parse(`${text.replace(' ', 'T')}${text.length === 10 ? '' : 'Z'}`) : NaN
}

export function isOpen(window: Window | null | undefined, at: Wall): boolean {
  return !!window && window.start <= at && at <= window.end
}

// ---------------------------------------------------------------- scenes

const DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun']

/** Converts a moment such as "period 12, Friday, 14:05" to ms since the Monday of week 1. */
function on(period: number, day: string, hour: number, minute = 0): number {
  return (period - 1) * WEEK + DAYS.indexOf(day) * DAY + hour * HOUR + minute * MINUTE
}

const FIRST_SCORING = on(1, 'Thu', 5)
const REGISTRATION = { start: -49 * DAY + 9 * HOUR, end: on(15, 'Thu', 5) }
const UPGRADE = { start: -21 * DAY, end: on(LAST + 1, 'Mon', 0) - 1000 }
const LAST_TRADING = on(LAST, 'Thu', 5)
const NEW_SEASON = LAST_TRADING + 35 * DAY

interface Scene {
  /** Describes the scene on the controls' page. */
  about: string
  /** The moment of the season that is "now" in this scene, in ms since the Monday of week 1. */
  at: number
  /** Changes the calendar of the season for this scene, for example to keep trading open. */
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

/** Returns the Monday on which the season must begin so that the scene happens now. */
export function seasonStart(scene: string, at: Wall): Wall {
  const start = Math.floor(at / MINUTE) * MINUTE - scenes[scene]!.at
  // If trading opened at exactly midnight, the app would take it for a whole day. So begin a minute earlier.
  return start % HOUR === 0 && start % DAY !== 0 ? start - MINUTE : start
}

/**
 * Returns the periods of a season, with the times in which trading and scoring are open. Tournaments are added later.
 */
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

// ---------------------------------------------------------------- sign-ups and upgrades

/**
 * Returns the time in which new teams can sign up, or null if none is planned. `picks` is when they can pick golfers.
 */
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

/** Returns the time in which teams can be upgraded. */
export function upgradeWindow(world: World): Window {
  const { monday, switches } = world
  const window = { start: monday + UPGRADE.start, end: monday + UPGRADE.end }
  return switched(window, switches.upgrade, now(world))
}

/** Changes a time in which something is open, such as sign-ups, if the controls say that it is open or closed now. */
function switched({ start, end }: Window, isOpen: boolean | null, at: Wall): Window {
  if (isOpen === null) return { start, end }
  const today = Math.floor(at / DAY) * DAY
  if (!isOpen) return { start, end: Math.min(end, today - 1000) }
  return { start: Math.min(start, today - 15 * HOUR), end: Math.max(end, today + 30 * DAY + 5 * HOUR) }
}

/** Returns the first period of the next season. Null if people can't sign up for it yet. */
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

/**
 * Returns the period that is being scored, or the last one. If two are being scored, returns the later one. Returns 0
 * before the season.
 */
export function currentPeriod(world: World): number {
  const at = now(world)
  return world.periods.findLast((period) => period.scoring.start <= at)?.number ?? 0
}

/** True if the period is being scored now. */
export function isScoring(world: World, number: number): boolean {
  return isOpen(periodOf(world, number)?.scoring, now(world))
}

export function hasEnded(world: World, number: number): boolean {
  return periodOf(world, number)!.scoring.end < now(world)
}

/**
 * Returns the last period for which the team has a report. In the scene "report-late", this isn't the current one. 0 for
 * a team that has signed up for the next season.
 */
export function reportPeriod(world: World, team: Team): number {
  if (team.since > LAST) return 0
  return currentPeriod(world) - (world.scene === 'report-late' ? 1 : 0)
}

/** Returns the period for which members can change lineups now. */
export function tradingPeriod(world: World): Period | null {
  const at = now(world)
  return world.periods.find((period) => isOpen(period.trading, at)) ?? null
}

/** Returns the period whose lineup members see. That is the one that is open for trading, or else the next one. */
export function lineupPeriod(world: World): number {
  const at = now(world)
  return world.periods.find((period) => period.trading.end >= at)?.number ?? LAST
}
