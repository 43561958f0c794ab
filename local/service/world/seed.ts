import { buddies } from '../data/members'
import type { Wall, World } from '../types'
import { DAY, HOUR, MINUTE, WEEK, moment, now, periodsOf, seasonStart } from './calendar'
import { addContent, printNews } from './content'
import { seedGolfers, seedTournaments } from './fields'
import { seedPeople } from './seedPeople'
import { seedLineups } from './seedLineups'

const DEFAULT_SEED = 14175

/**
 * Creates the whole game. The same seed always creates the same season. The scene decides which moment of the season
 * is now.
 */
export function createWorld(scene: string, seed = DEFAULT_SEED): World {
  const world: World = {
    seed,
    scene,
    clock: null,
    switches: {
      registration: null,
      upgrade: null,
      golfers: true,
      highStakes: false,
      promos: 3,
      leaguesFull: false,
      content: '',
    },
    monday: 0,
    play: { speed: 1, from: 0, since: 0 },
    periods: [],
    tournaments: new Map(),
    golfers: seedGolfers(seed),
    members: new Map(),
    tokens: new Map(),
    teams: new Map(),
    lineups: new Map(),
    leagues: new Map(),
    buddies: [buddies],
    sales: [],
    ledger: new Map(),
    receipts: new Map(),
    transactions: new Map(),
    bucks: [],
    messages: [],
    golferNews: [],
    gameNews: [],
    posts: [],
    subscriptions: new Map(),
    outbox: { contact: [], ads: [], pushes: [] },
    announcement: undefined,
  }
  seedTournaments(world)
  moveCalendar(world, scene)
  seedPeople(world)
  seedLineups(world)
  addContent(world)
  return world
}

/** Moves the season so that the scene happens now. Orders and league messages stay. */
export function setScene(world: World, scene: string): void {
  moveCalendar(world, scene)
  printNews(world)
}

/**
 * Sets the server's clock to the time that a test fakes on the device; null returns to the real time. Both move the
 * whole season with the clock. If the test then changes its faked time, time passes in the game.
 */
export function setClock(world: World, wall: Wall | null): void {
  const before = now(world)
  const jumps = !world.clock || wall === null
  world.clock = wall === null ? null : { wall, real: moment() }
  if (!jumps) return
  const by = now(world) - before
  setScene(world, world.scene)
  for (const row of world.bucks) row.date += by
  for (const message of world.messages) message.sent += by
  for (const { pass } of world.members.values()) if (pass) pass.expires += by
}

function moveCalendar(world: World, scene: string): void {
  const at = now(world)
  world.scene = scene
  world.monday = seasonStart(scene, at)
  world.periods = periodsOf(scene, world.monday)
  // The golfers' clock begins with a full minute, so that scores don't change during the first minute of a test.
  world.play = { speed: 1, from: Math.floor(at / MINUTE) * MINUTE, since: at }
  for (const one of world.tournaments.values()) {
    world.periods[one.period - 1]!.tournaments.push(one.id)
    // In the scene "overlap", rain has delayed the first playoff round into the week of the second one.
    const delay = scene === 'overlap' && one.period === 19 ? 5 * DAY : 0
    one.start = world.monday + (one.period - 1) * WEEK + 3 * DAY + 7 * HOUR + delay
    // The whole season has moved, so the time at which play was suspended is wrong now. Let the tournament go on.
    if (one.forced === 'Suspended') Object.assign(one, { forced: null, held: undefined })
  }
}
