/*
 * Checks two pure functions: when to load the lineup again, and which notice about the calendar to
 * show. Each table row changes a few fields of a quiet base case, so a row names only what matters
 * to it. Dates are written as hours from now, which makes a clock or a server unnecessary.
 */
import { expect, it } from 'vitest'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { calendarNotice, checkInterval, nextCheck, type Notice } from './calendarNotices'

/**
 * Both types are private to the module, so they are taken from the parameters of its functions.
 */
type Moment = Parameters<typeof checkInterval>[0]
type Situation = Parameters<typeof calendarNotice>[0]

const quiet = { isTrading: false, isFlexTrading: false, isScoring: false, isProtected: false }

// `sinceLast` and `next` are in minutes. With 5 hours until lineups close, the check is hourly: 60
// less the 10 that have passed is 50. At 9.5 hours the hourly range is left, so the wait is the
// distance itself, cut to the longest wait of 240.
it.each<[string, Partial<Moment>, sinceLast: number, next?: number]>([
  ['the season is over', { distance: false }, 10, undefined],
  ['lineups open in 3 hours', { distance: 3 * HOUR }, 10, 180],
  ['nothing happens for a day', { distance: 20 * HOUR }, 10, 240],
  ['lineups close in 5 hours', { distance: 5 * HOUR, isTrading: 13 }, 10, 50],
  ['lineups close in 9 hours and a half', { distance: 9.5 * HOUR, isTrading: 13 }, 10, 240],
  ['lineups close in 40 minutes', { distance: 40 * MINUTE, isTrading: 13 }, 10, 40],
  ['lineups change while golf is played', { distance: 48 * HOUR, isTrading: 12, isFlexTrading: true }, 1, 4],
  ['Benchsafe may step in', { distance: 72 * HOUR, isScoring: 12, isProtected: true }, 10, 20],
  ['golf is played without Benchsafe', { distance: 72 * HOUR, isScoring: 12 }, 10, 240],
])('checks the lineup at the right time when %s', (_, moment, sinceLast, next) => {
  const interval = checkInterval({ ...quiet, distance: false, ...moment })
  // The time since the last load counts only for intervals that start there. A wait for a change
  // in the calendar starts now, so it gets 0.
  const wait = interval && nextCheck(interval.every, interval.fromLast ? sinceLast * MINUTE : 0)
  expect(wait && wait / MINUTE).toBe(next)
})

/** Writes a date as the number of hours until then: "5h". */
const window = (start: number, end: number) => ({ START_DATE: `${start}h`, END_DATE: `${end}h` })

/**
 * `sinceLast` is Infinity, so no notice is held back for coming too soon unless a row says so.
 */
const situation: Situation = {
  game: {},
  team: { code: 'C', salarytotal: '99.5' },
  isTrading: false,
  isScoring: false,
  isUpgrade: false,
  isChangeTeam: false,
  hidesOffers: false,
  isOver: false,
  hasLive: true,
  canAskLive: true,
  sinceLast: Infinity,
  // Reads the hours back from the text: "5h" is 5 hours ahead, "-2h" is 2 hours ago.
  until: (date) => parseFloat(date) * HOUR,
  supportPhone: '1-800',
}
const open = { isTrading: 13, game: { trading: window(-40, 5) } }
/**
 * Lineups closed 30 hours ago, past the 4 hours in which that is still told, and the next window
 * is more than a day away. So neither notice gets in the way of "live".
 */
const played = { isScoring: 12, game: { trading: window(-99, -30), next: window(60, 130) } }
const nobody = { code: 'C', salarytotal: '0.0' }

// `undefined` and "update" are different results: only "update" lets the screen offer an app
// update. Notices about dates need an hour since the last one, and those about access need four.
// After 3 hours a basic team therefore gets the date, while a disabled team gets nothing.
it.each<[string, Partial<Situation>, string | undefined]>([
  [
    'a new team before its first lineup',
    { team: nobody, isChangeTeam: '3h' },
    'Lineup selection available in 3h',
  ],
  ['an empty lineup between two windows', { team: nobody, ...played }, 'Lineup selection available in 60h'],
  ['a new team when no date is known', { team: nobody, ...played, game: {} }, undefined],
  ['lineups close soon', open, 'Roster selection ends in 5h'],
  ['something was said half an hour ago', { ...open, sinceLast: HOUR / 2 }, 'update'],
  ['lineups have just closed', { game: { trading: window(-60, -2) } }, 'Roster selection ended in -2h'],
  ['lineups open soon', { game: { trading: window(-90, -20), next: window(6, 70) } }, 'Trading starts in 6h'],
  [
    'scoring begins soon',
    { game: { trading: window(-90, -20), upcoming: window(9, 99) } },
    'Scoring starts in 9h',
  ],
  ['a window only fills a gap', { game: { trading: window(2, 2) } }, undefined],
  ['golf is played', played, 'live'],
  ['golf is played and the battery is low', { ...played, canAskLive: false }, undefined],
  [
    'a starter may not look',
    { ...played, team: { code: 'S', salarytotal: '9' }, sinceLast: 2 * HOUR },
    undefined,
  ],
  [
    'a basic team',
    { ...open, team: { code: 'B', salarytotal: '9' } },
    'Get access to premium services. Call 1-800.',
  ],
  ['a basic team after the season', { isOver: true, team: { code: 'B', salarytotal: '9' } }, 'update'],
  [
    'a starter while upgrades are sold',
    { ...open, team: { code: 'S', salarytotal: '9' }, isUpgrade: true },
    'Get access to live stats. Upgrade today!',
  ],
  [
    'a basic team told lately',
    { ...open, team: { code: 'B', salarytotal: '9' }, sinceLast: 3 * HOUR },
    'Roster selection ends in 5h',
  ],
  [
    'a disabled team told lately',
    { ...open, team: { code: 'D', salarytotal: '9' }, sinceLast: 3 * HOUR },
    undefined,
  ],
  [
    'a disabled team',
    { ...open, team: { code: 'D', salarytotal: '9' } },
    'Possible credit issue. Access restricted.Please call 1-800 to resolve.',
  ],
  [
    'a store looks over an alternative entry',
    { ...open, team: { code: 'A', salarytotal: '9' }, hidesOffers: true, sinceLast: 0 },
    'Alternative entry. Access restricted.',
  ],
])('shows the right notice about the calendar: %s', (_, case_, text) => {
  const notice = calendarNotice({ ...situation, ...case_ })
  // Tags are removed without a space in their place, hence "restricted.Please" in the table. The
  // date is added as it stands, so a past one reads "ended in -2h".
  const words = ({ text, date }: Notice) => String(text).replace(/<[^>]*>/g, '') + (date ? ` in ${date}` : '')
  expect(typeof notice === 'object' ? words(notice) : notice).toBe(text)
})
