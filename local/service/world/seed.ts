import * as golferData from '../data/golfers'
import { buddies, members, type SeededMember, type SeededTeam } from '../data/members'
import { leagues, owners } from '../data/teams'
import { CANCELLED, WITHOUT_GOLFERS, directions, tournaments, weather } from '../data/tournaments'
import type { Golfer, League, Member, Team, Tournament, Wall, Weather, World } from '../types'
import { DAY, HOUR, MINUTE, WEEK, currentPeriod, moment, now, periodsOf, seasonStart } from './calendar'
import { addContent, printNews } from './content'
import { seedLineups } from './lineups'
import { below, pick, random } from './random'

export const DEFAULT_SEED = 14175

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
    },
    monday: 0,
    play: { speed: 1, from: 0, since: 0 },
    periods: [],
    tournaments: new Map(),
    golfers: new Map(golferData.golfers.map((_, index) => golfer(index, seed)).map((one) => [one.id, one])),
    members: new Map(),
    tokens: new Map(),
    teams: new Map(),
    lineups: new Map(),
    leagues: new Map(),
    buddies: [buddies],
    sales: [],
    ledger: new Map(),
    transactions: new Map(),
    bucks: [],
    messages: [],
    golferNews: [],
    gameNews: [],
    posts: [],
    subscriptions: new Map(),
    outbox: { contact: [], ads: [], pushes: [] },
    announcement: null,
  }
  for (const [index] of tournaments.entries()) {
    const one = tournament(world, index)
    world.tournaments.set(one.id, one)
  }
  moveCalendar(world, scene)
  seedTeams(world)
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
  moveCalendar(world, world.scene)
  for (const one of [...world.golferNews, ...world.gameNews, ...world.posts, ...world.bucks]) one.date += by
  for (const message of world.messages) message.sent += by
  for (const { pass } of world.members.values()) if (pass) pass.expires += by
}

function moveCalendar(world: World, scene: string): void {
  const at = now(world)
  const monday = seasonStart(scene, at)
  const started = Math.floor(at / MINUTE) * MINUTE
  const ids = (period: number) =>
    [...world.tournaments.values()].filter((one) => one.period === period).map(({ id }) => id)
  world.scene = scene
  world.monday = monday
  world.periods = periodsOf(
    scene,
    monday,
    Array.from({ length: 21 }, (_, index) => ids(index + 1)),
  )
  // Begins on a full minute, so that nothing changes in a season's first one.
  world.play = { speed: 1, from: started, since: at }
  for (const one of world.tournaments.values()) {
    // Rain kept the first playoff round from starting before the second one's week.
    const delay = scene === 'overlap' && one.period === 19 ? 5 * DAY : 0
    one.start = monday + (one.period - 1) * WEEK + 3 * DAY + 7 * HOUR + delay
  }
}

// ---------------------------------------------------------------- golfers, tournaments

function golfer(index: number, seed: number): Golfer {
  const [name, salary] = golferData.golfers[index]!
  const id = String(33010 + index)
  return {
    id,
    name,
    salary,
    playoffSalary: salary + below(3, random(seed, id, 'playoffs')) * 0.5,
    photo: golferData.withoutPhoto.includes(id) ? '' : `${id}.jpg`,
    injury: golferData.injuries[id] ?? '',
    news: golferData.headlines[id] ?? '',
    seed: index,
  }
}

function tournament(world: World, index: number): Tournament {
  const [name, period, size] = tournaments[index]!
  const id = String(7001 + index)
  const next = random(world.seed, id, 'field')
  const injured = period < 12 ? [] : golferData.withdrawing
  const sibling = [...world.tournaments.values()].find((one) => one.period === period)
  const away = [
    golferData.NEVER_PLAYED,
    ...(period < 12 ? [golferData.NEWCOMER] : Object.keys(golferData.injuries)),
    ...(sibling?.field ?? []),
  ]
  // The dearer a golfer, the more of the tournaments he is invited to.
  const invited = [...world.golfers.values()]
    .filter((one) => !away.includes(one.id))
    .map((one) => ({ id: one.id, rank: one.id === golferData.NEWCOMER ? 99 : one.salary + 12 * next() }))
    .sort((a, b) => b.rank - a.rank)
    .slice(0, size - injured.length)
  return {
    id,
    name,
    period,
    start: 0,
    type: 'Stroke Play',
    purse: 8_000_000,
    field: [...invited.map((one) => one.id), ...injured].sort(),
    weather: weatherOf(index, next),
    withdrawn: Object.fromEntries(injured.map((id) => [id, reason(golferData.injuries[id]!)])),
    forced: name === CANCELLED ? 'Cancelled' : null,
    hidesField: name === WITHOUT_GOLFERS,
  }
}

/** "Out: wrist" gives "Wrist". */
function reason(injury: string): string {
  const text = injury.split(': ')[1]!
  return text[0]!.toUpperCase() + text.slice(1)
}

function weatherOf(index: number, next: () => number): Weather[] {
  return Array.from({ length: 4 }, (_, day) => ({
    type: weather[(index * 4 + day) % weather.length]!,
    temp: 58 + below(30, next),
    wind: `${2 + below(16, next)} mph`,
    direction: pick(directions, next),
  })).map((entry, day) => (index === 2 && day === 1 ? { type: entry.type, temp: entry.temp } : entry))
}

// ---------------------------------------------------------------- members, teams

function seedTeams(world: World): void {
  for (const [place, league] of leagues.entries()) {
    const ids = league.teams.map((_, index) => String(1501 + place * 32 + index))
    world.leagues.set(league.id, {
      id: league.id,
      name: league.name,
      divisions: league.divisions,
      teams: ids,
    })
    for (const [index, id] of ids.entries()) {
      world.teams.set(id, rival(world, id, league.teams[index]!, league.id))
    }
  }
  for (const [index, seeded] of members.entries()) {
    const one = member(seeded, index, now(world))
    world.members.set(one.id, one)
    for (const team of seeded.teams ?? []) {
      const own = owned(world, team, one)
      // Entered last, so that the member's teams are listed in the order given here.
      world.teams.delete(team.id)
      world.teams.set(team.id, own)
    }
  }
  for (const { id, divisions, teams } of world.leagues.values()) {
    if (divisions)
      for (const team of teams) world.teams.get(team)!.slot = slotOf(world.leagues.get(id)!, team)
  }
}

/** Four teams to a division, in the order of the league. */
export function slotOf(league: League, team: string): string {
  const index = league.teams.indexOf(team)
  const codes = ['AV', 'BI', 'CE', 'DW', 'EL', 'FI', 'HK', 'LR']
  return `${codes[Math.floor(index / 4)]}${((index + 2) % 4) + 1}`
}

function rival(world: World, id: string, name: string, league: string): Team {
  const place = Number(id) - 1501
  return {
    id,
    name,
    member: null,
    first: owners.first[place % owners.first.length]!,
    last: owners.last[place % owners.last.length]!,
    league,
    slot: '',
    code: pick(['C', 'C', 'C', 'S', 'B'], random(world.seed, id, 'code')),
    protected: false,
    enteredWithPass: false,
    certificates: 0,
    cap: null,
    disqualified: [],
    since: 1,
  }
}

function owned(world: World, seeded: SeededTeam, { id, first, last }: Member): Team {
  const place = world.teams.get(seeded.id)
  return {
    id: seeded.id,
    name: seeded.name ?? place!.name,
    member: id,
    first,
    last,
    league: place?.league ?? null,
    slot: '',
    code: seeded.code,
    protected: seeded.protected ?? false,
    enteredWithPass: seeded.enteredWithPass ?? false,
    certificates: seeded.certificates ?? 0,
    cap: seeded.cap ?? null,
    disqualified: seeded.disqualified ?? [],
    since: seeded.isNew ? currentPeriod(world) + 1 : 1,
  }
}

function member(seeded: SeededMember, index: number, at: number): Member {
  const { user, name, pass, teams: _, ...rest } = seeded
  const [first, last] = name.split(' ') as [string, string]
  return {
    id: 5001 + index,
    number: 900123 + index * 37,
    email: `${user}@example.com`,
    password: 'birdie18',
    question: "What was your first pet's name?",
    answer: 'Pebbles',
    first,
    last,
    address: `${12 + index} Heron Lane`,
    city: 'Marrowby',
    state: 'TX',
    postalcode: '75001',
    country: 'US',
    phone: `5550100${123 + index}`,
    league: 'Y',
    mail: 'N',
    pass: pass ? { ...pass, expires: Math.floor(at / DAY) * DAY + 260 * DAY } : null,
    trades: 0,
    fantasybucks: 0,
    reviewer: false,
    deleted: false,
    ...rest,
  }
}
