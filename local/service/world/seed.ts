import { buddies } from '../data/members'
import type { Wall, World } from '../types'
import { DAY, HOUR, MINUTE, WEEK, moment, now, periodsOf, seasonStart } from './calendar'
import { addContent, printNews } from './content'
import { seedGolfers, seedTournaments } from './fields'
import { seedPeople } from './people'
import { seedLineups } from './trading'

const DEFAULT_SEED = 14175

/** The whole season: the same seed gives the same one, on a calendar that puts the scene at now. */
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

/** Moves the season so that now lies where the scene wants it; orders and messages stay. */
export function setScene(world: World, scene: string): void {
  moveCalendar(world, scene)
  printNews(world)
}

/**
 * Follows a device whose clock a test has faked, or with null the real time again. The season moves along
 * when the clock leaves the real time or comes back to it; from one faked moment to the next, time passes.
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
  // Begins on a full minute, so that nothing changes in a season's first one.
  world.play = { speed: 1, from: Math.floor(at / MINUTE) * MINUTE, since: at }
  for (const one of world.tournaments.values()) {
    world.periods[one.period - 1]!.tournaments.push(one.id)
    // Rain kept the first playoff round from starting before the second one's week.
    const delay = scene === 'overlap' && one.period === 19 ? 5 * DAY : 0
    one.start = world.monday + (one.period - 1) * WEEK + 3 * DAY + 7 * HOUR + delay
    // It was suspended at a moment that is no longer in this round.
    if (one.forced === 'Suspended') Object.assign(one, { forced: null, held: undefined })
  }
}
