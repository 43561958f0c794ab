/*
 * Holds the constants and date texts shown to members against the data of the local game service.
 * The first two tests compare fixed tables. The last one starts a game server for each scene and
 * loads the game record, which the text functions then read.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { catalogue as sold } from '@/components/payment/catalogue'
import { fullname } from '@/components/player/golferTexts'
import * as catalogue from '../../../local/service/data/catalogue'
import { tournaments } from '../../../local/service/data/tournaments'
import { isOpen, now, registrationWindow, text } from '../../../local/service/world/calendar'
import { outcome } from '../../../local/service/world/scoring'
import { createWorld } from '../../../local/service/world/seed'
import { startGameServer } from '../../../tests/gameServer'
import { playDay, signUpDeadline, tradeDeadline } from './calendarTexts'
import { useGameService } from './GameService'
import { openSeason } from './openSeason'
import { bucksPacks } from './prices'
import * as facts from './seasonFacts'

afterEach(() => void vi.unstubAllEnvs())

const { products } = catalogue
const priceOf = (name: string) => products.find((product) => product.name === name)?.price

it('has the prices and limits of the game service', () => {
  // The name is in both pairs so that a failure shows which package differs.
  for (const { name, price } of facts.packages) expect([name, priceOf(name)]).toEqual([name, price])
  const soldInApp = sold().map(({ id, original }) => [id, original])
  const soldByGame = products.flatMap(({ sku, price }) => (sku && price ? [[sku, price]] : []))
  // As maps, the two catalogues may list their products in different orders; products without a
  // sku or price are left out.
  expect(new Map(soldInApp as [string, number][])).toEqual(new Map(soldByGame as [string, number][]))
  expect(bucksPacks).toEqual(Object.values(catalogue.bucksPacks).map(({ trades, bucks }) => [trades, bucks]))
  const { blocked, restricted } = catalogue.terms
  expect([facts.MOST_TEAMS, facts.states]).toEqual([catalogue.limits.teams, { blocked, restricted }])
})

it("has the season's tournaments, and the real results in its example", () => {
  // Order counts here, also between the two tournaments of week 7.
  expect(facts.schedule).toEqual(tournaments.map(([name, week]) => [week, name]))
  const world = createWorld('live')
  const points = new Map(
    [...outcome(world, world.tournaments.get('7001')!)].map(([id, { total }]) => [
      fullname(world.golfers.get(id)!.name),
      total,
    ]),
  )
  // The place in the middle is skipped, so only the earnings are verified.
  for (const [golfer, , earnings] of facts.exampleLineup)
    expect([golfer, points.get(golfer)]).toEqual([golfer, earnings])
})

it.each(['announced', 'live', 'overlap', 'off-season'])(
  'has the dates of the calendar: %s',
  async (scene) => {
    // The servers' time zone. In another one, a date after a clock change can be on the next day.
    vi.stubEnv('TZ', 'America/Los_Angeles')
    const { world } = startGameServer(scene)
    await useGameService().load()
    const day = (time: number) =>
      new Date(time).toLocaleString('en-US', { month: 'short', day: 'numeric', timeZone: 'UTC' })
    // `playDay` counts in steps of 7 days from the last known window, so every period is checked,
    // not just that one.
    for (const { number, scoring } of world.periods)
      expect([number, playDay(number)]).toEqual([number, day(scoring.start)])
    const signUp = registrationWindow(world)
    expect(signUpDeadline()).toBe(signUp ? day(signUp.end) : '')
    // While sign-up is closed both sides are false; otherwise the year comes from the window's
    // end.
    expect(openSeason()).toBe(isOpen(signUp, now(world)) && text(signUp!.end).slice(0, 4))
    // Only the form is checked, such as "Thursday at 5 AM". The fallback "the day play begins"
    // would fail, so each scene needs a trading window with an end.
    expect(tradeDeadline()).toMatch(/^\w+day at \d+(:\d\d)? [AP]M$/)
  },
)
