import { members, rival } from '../data/members'
import type { Golfer, Lineup, Team, World } from '../types'
import { currentPeriod, now, periodOf } from './calendar'
import { below, pick, random, type Random } from './random'
import { outcome } from './scoring'

export const SLOTS = ['B1', 'B2', 'B3', 'B4', 'B5', 'B6']
export const CAP = 100

export const NOBODY: Lineup = SLOTS.map(() => '')

/** The lineup that counts for a period: its own, else the last one before it. */
export function lineupOf(world: World, team: string, period: number): Lineup {
  const lineups = world.lineups.get(team)
  for (let number = period; lineups && number > 0; number--) {
    const lineup = lineups.get(number)
    if (lineup) return lineup
  }
  return NOBODY
}

export function setLineup(world: World, team: string, period: number, lineup: Lineup): void {
  const lineups = world.lineups.get(team) ?? new Map<number, Lineup>()
  world.lineups.set(team, lineups.set(period, lineup))
}

export function costOf(world: World, lineup: Lineup): number {
  const tenths = lineup.reduce((sum, id) => sum + Math.round((world.golfers.get(id)?.salary ?? 0) * 10), 0)
  return tenths / 10
}

// ---------------------------------------------------------------- the season so far

/** Every team has picked and traded up to now, as far as golfers could be picked yet. */
export function seedLineups(world: World): void {
  if (now(world) < world.periods[0]!.trading.start) return
  const last = Math.max(1, currentPeriod(world))
  const fields = world.periods.slice(0, last).map(({ number }) => starters(world, number))
  const seeded = new Map(
    [rival, ...members.flatMap(({ teams = [] }) => teams)].map((team) => [team.id, team]),
  )
  for (const team of world.teams.values()) {
    const { lineup, lucky } = seeded.get(team.id) ?? {}
    const taste = lucky
      ? { fields: fields.map((field, index) => bestFirst(world, field, index + 1)), among: 1 }
      : { fields, among: 8 }
    trade(world, team, lineup ? Math.min(last, lineup.from - 1) : last, taste)
    if (lineup) setLineup(world, team.id, Math.min(last, lineup.from), lineup.golfers)
  }
}

/** Who plays in the period, dearest first; everybody fit when there is no tournament. */
function starters(world: World, period: number): Golfer[] {
  const fields = periodOf(world, period)!.tournaments.map((id) => world.tournaments.get(id)!)
  return [...world.golfers.values()]
    .filter(
      ({ id }) => !fields.length || fields.some((one) => one.field.includes(id) && !(id in one.withdrawn)),
    )
    .sort((a, b) => b.salary - a.salary)
}

/** As a team would rank them that knew how the week ends. */
function bestFirst(world: World, field: Golfer[], period: number): Golfer[] {
  const results = periodOf(world, period)!.tournaments.map((id) => outcome(world, world.tournaments.get(id)!))
  const points = ({ id }: Golfer) => results.find((one) => one.has(id))?.get(id)?.total ?? 0
  return [...field].sort((a, b) => points(b) - points(a))
}

/** For each period who plays, best liked first, and among how many of them a team chooses. */
interface Taste {
  fields: Golfer[][]
  among: number
}

function trade(world: World, team: Team, last: number, { fields, among }: Taste): void {
  const next = random(world.seed, team.id, 'lineups')
  let lineup = NOBODY
  for (let period = team.since; period <= last; period++) {
    const field = fields[period - 1]!
    const changes = changesOf(lineup, field, next)
    if (lineup !== NOBODY && !changes) continue
    const choose = (from: Lineup, slot: number) => withOneOf(world, from, slot, field, among, next)
    lineup =
      lineup === NOBODY
        ? choose(firstFive(world, field, next), 5)
        : slotsToChange(lineup, changes, field, next).reduce(choose, lineup)
    setLineup(world, team.id, period, lineup)
  }
}

/** At most three a week, and not more than one golfer who has the week off is kept if that allows it. */
function changesOf(lineup: Lineup, field: Golfer[], next: Random): number {
  const plays = new Set(field.map(({ id }) => id))
  const absent = lineup.filter((id) => !plays.has(id)).length
  return Math.min(3, Math.max(absent - 1, below(3, next)))
}

/** Leaves enough under the cap for a sixth. */
function firstFive(world: World, field: Golfer[], next: Random): Lineup {
  for (;;) {
    const five = new Set<string>()
    while (five.size < 5) five.add(pick(field, next).id)
    const rest = CAP - costOf(world, [...five])
    if (rest > 8 && rest < 25) return [...five, '']
  }
}

/** First those whose golfer has the week off. */
function slotsToChange(lineup: Lineup, changes: number, field: Golfer[], next: Random): number[] {
  const plays = new Set(field.map(({ id }) => id))
  return lineup
    .map((id, slot) => ({ slot, rank: (plays.has(id) ? 1 : 0) + next() }))
    .sort((a, b) => a.rank - b.rank)
    .slice(0, changes)
    .map(({ slot }) => slot)
}

/** Fills a slot with one of the best-liked golfers that the team can pay. */
function withOneOf(
  world: World,
  lineup: Lineup,
  slot: number,
  field: Golfer[],
  among: number,
  next: Random,
): Lineup {
  const rest = CAP - costOf(world, lineup.with(slot, ''))
  const payable = field.filter(({ id, salary }) => salary <= rest && !lineup.includes(id)).slice(0, among)
  return payable.length ? lineup.with(slot, pick(payable, next).id) : lineup
}
