import { KINDS } from '../faults'
import type { Service } from '../shared'
import type { Member, Window, World } from '../types'
import { now, registrationWindow, scenes, text, upgradeWindow, WEEK } from '../world/calendar'
import { statusOf } from '../world/play'
import { teamsOf } from '../world/records'
import { PUBLISHED } from './publish'

/** Returns the state of the game. The controls' page shows it, and tests read it. */
export function state({ world, faults }: Service) {
  const at = now(world)
  const near = world.periods.filter(
    ({ scoring, trading }) => scoring.end > at - WEEK && trading.start < at + WEEK,
  )
  const playing = near.flatMap(({ tournaments }) => tournaments).map((id) => world.tournaments.get(id)!)
  return {
    scene: world.scene,
    seed: world.seed,
    now: text(at),
    clock: world.clock ? 'faked' : 'real',
    calendar: {
      registration: span(registrationWindow(world)),
      upgrade: span(upgradeWindow(world)),
      periods: near.map(({ number, trading, scoring }) => ({
        period: number,
        trading: span(trading),
        scoring: span(scoring),
      })),
    },
    play: {
      speed: world.play.speed,
      tournaments: playing.map((one) => ({ id: one.id, name: one.name, status: statusOf(world, one) })),
    },
    switches: { ads: 'banner', ...world.switches },
    announcement: world.announcement,
    faults: faults.list,
    members: [...world.members.values()]
      .filter(({ deleted }) => !deleted)
      .map((member) => seen(world, member)),
    about: scenes[world.scene]!.about,
    choices: { scenes: Object.keys(scenes), faults: KINDS, publish: PUBLISHED },
  }
}

function span(window: Window | null) {
  return window && { start: text(window.start), end: text(window.end) }
}

function seen(world: World, member: Member) {
  const { id, email, password, trades, fantasybucks, pass, league, reviewer } = member
  const tokens = [...world.tokens.values()].filter((token) => token.member === id && !token.ended)
  return {
    id,
    email,
    password,
    trades,
    fantasybucks,
    pass,
    league,
    reviewer,
    tokens: tokens.map(({ text }) => text),
    teams: teamsOf(world, member),
  }
}

export function outbox({ world }: Service) {
  const { contact, ads, pushes } = world.outbox
  return {
    contact,
    ads,
    pushes,
    subscriptions: [...world.subscriptions.values()],
    orders: world.sales,
    // For each purchase in a phone's store, such as "T0010|GPA.1234", the id of the sale that the game has recorded.
    storeOrders: Object.fromEntries([...world.ledger].map(([order, { id }]) => [order, id])),
  }
}
