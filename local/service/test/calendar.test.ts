// @vitest-environment node
import { expect, it } from 'vitest'
import { DAY, HOUR, MINUTE, now, wall } from '../world/calendar'
import { setSpeed } from '../world/play'
import { createWorld, setClock, setScene } from '../world/seed'
import { asker } from './audit'
import type { Body } from './client'

/**
 * Asks with an empty token, so the reply is the one for somebody who isn't signed in. Each call
 * sends a new request and so shows the calendar as it is at that moment.
 */
const gameOf = (world: ReturnType<typeof createWorld>): Body =>
  asker(world, '').get('/scripts/registerform.cgi').game

/**
 * Describes when trading or scoring is open: "13 open" for period 13, "12" if period 12 is over, or an empty text.
 */
function told(part: Body, at: number): string {
  // A part of the reply can be missing, a single window or a list of windows. Wrapping it and then
  // flattening makes a list of all three, so a missing part gives an empty text and two
  // overlapping windows give "19 open, 20 open".
  return [part ?? []]
    .flat()
    .map((window) => (isOpen(window, at) ? `${window.PERIOD} open` : window.PERIOD))
    .join(', ')
}

/**
 * Both ends count as open. The dates are texts that `wall` turns into numbers for the comparison.
 * A missing window would throw here, so a caller must rule that out first.
 */
const isOpen = ({ START_DATE, END_DATE }: Body, at: number) => wall(START_DATE) <= at && at <= wall(END_DATE)

// After the scene, the columns hold the trading, next, scoring and upcoming parts. In "live", for
// example, trading for period 12 is over while its scoring is open, and both next and upcoming are
// already period 13.
it.each([
  ['announced', '', '1', '', '1'],
  ['picking', '1 open', '2', '', '1'],
  ['trading', '13 open', '14', '12', '13'],
  ['closing', '13 open', '14', '12', '13'],
  ['live', '12', '13', '12 open', '13'],
  ['flex', '12 open', '13', '12 open', '13'],
  ['between-periods', '12', '13', '12', '13'],
  ['playoff-trading', '19 open', '20', '18', '19'],
  ['playoffs-3', '21', '', '21 open', ''],
  ['overlap', '20', '21', '19 open, 20 open', '21'],
  ['off-season', '21', '', '21', ''],
  ['new-season', '21', '1', '21', '1'],
])('moves the calendar so that the scene %s is now', (scene, trading, next, scoring, upcoming) => {
  const world = createWorld(scene)
  const game = gameOf(world)
  const parts = [game.trading, game.next, game.scoring, game.upcoming].map((part) => told(part, now(world)))
  expect(parts).toEqual([trading, next, scoring, upcoming])
})

it('can open and close sign-ups and upgrades in any scene', () => {
  for (const scene of ['live', 'off-season', 'new-season']) {
    const world = createWorld(scene)
    for (const open of [true, false]) {
      // Both switches are set on the same world, first to open and then to closed, so the second
      // pass also shows that an opened window can be closed again.
      Object.assign(world.switches, { registration: open, upgrade: open })
      const { registration, upgrade } = gameOf(world)
      for (const part of [registration, upgrade]) {
        // A missing part counts as closed. Without `!!part`, `isOpen` would throw on it.
        expect(!!part && isOpen(part, now(world))).toBe(open)
      }
    }
  }
})

it('moves the whole season to a faked time, which then passes', () => {
  const world = createWorld('closing')
  setClock(world, wall('2026-06-18 04:40:00'))
  expect(gameOf(world).trading.END_DATE).toBe('2026-06-18 05:00:00')
  // This is one minute after the end that the first call produced. Period 13 must now read as
  // over, so setting the clock a second time must not push the season's dates along with it.
  setClock(world, wall('2026-06-18 05:01:00'))
  expect(told(gameOf(world).trading, now(world))).toBe('13')
})

it('can stop golfers or let them play faster without changing the calendar', () => {
  const world = createWorld('live')
  const { trading, next } = gameOf(world)
  const holes = () =>
    asker(world, '')
      .get('/javascript/liveplayers.cgi')
      .player.map((one: Body) => one.HEADLINE)
  const start = wall('2026-06-12 14:05:00')
  setClock(world, start)
  // The speed is changed before the clock moves on, so the next three hours pass with golfers
  // standing still. In the same way, speed 60 below is set before the one extra minute that must
  // change a headline.
  setSpeed(world, 0)
  const before = holes()
  setClock(world, start + 3 * HOUR)
  expect(holes()).toEqual(before)
  setSpeed(world, 60)
  setClock(world, start + 3 * HOUR + MINUTE)
  expect(holes()).not.toEqual(before)
  // Compares the distance between the two periods and not their dates, because setting the clock
  // can move the whole season.
  expect(wall(gameOf(world).next.START_DATE) - wall(gameOf(world).trading.START_DATE)).toBe(
    wall(next.START_DATE) - wall(trading.START_DATE),
  )
})

it('keeps what members own when the scene changes, and dates the news back from now', () => {
  const world = createWorld('live')
  const member = [...world.members.values()][0]!
  member.trades = 77
  setScene(world, 'playoffs-2')
  expect(member.trades).toBe(77)
  // The newest item must be less than a day old and not in the future. With no news at all, the
  // maximum would be -Infinity and the first check would fail.
  const newest = Math.max(...world.golferNews.map(({ date }) => date))
  expect(newest).toBeGreaterThan(now(world) - DAY)
  expect(newest).toBeLessThanOrEqual(now(world))
})
