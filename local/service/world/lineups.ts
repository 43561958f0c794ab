import { members } from '../data/members'
import type { Golfer, Lineup, Team, World } from '../types'
import { currentPeriod, now, periodOf } from './calendar'
import { below, pick, random, type Random } from './random'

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
  const fixed = new Map(members.flatMap(({ teams = [] }) => teams.map((team) => [team.id, team.lineup])))
  const fields = world.periods.slice(0, last).map(({ number }) => starters(world, number))
  for (const team of world.teams.values()) {
    const own = fixed.get(team.id)
    trade(world, team, own ? Math.min(last, own.from - 1) : last, fields)
    if (own) setLineup(world, team.id, Math.min(last, own.from), own.golfers)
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

function trade(world: World, team: Team, last: number, fields: Golfer[][]): void {
  const next = random(world.seed, team.id, 'lineups')
  let lineup = NOBODY
  for (let period = team.since; period <= last; period++) {
    const field = fields[period - 1]!
    const plays = new Set(field.map(({ id }) => id))
    const absent = lineup.filter((id) => !plays.has(id)).length
    const changes = lineup === NOBODY ? 0 : Math.min(3, Math.max(absent - 1, below(3, next)))
    if (lineup !== NOBODY && !changes) continue
    lineup = lineup === NOBODY ? firstLineup(world, field, next) : traded(world, lineup, changes, field, next)
    setLineup(world, team.id, period, lineup)
  }
}

function firstLineup(world: World, field: Golfer[], next: Random): Lineup {
  for (;;) {
    const five = new Set<string>()
    while (five.size < 5) five.add(pick(field, next).id)
    const rest = CAP - costOf(world, [...five])
    if (rest > 8 && rest < 25) return withBest(world, [...five, ''], 5, field, next)
  }
}

function traded(world: World, lineup: Lineup, changes: number, field: Golfer[], next: Random): Lineup {
  const plays = new Set(field.map(({ id }) => id))
  const slots = lineup.map((id, slot) => ({ slot, rank: (plays.has(id) ? 1 : 0) + next() }))
  return slots
    .sort((a, b) => a.rank - b.rank)
    .slice(0, changes)
    .reduce((current, { slot }) => withBest(world, current, slot, field, next), lineup)
}

/** Fills a slot with one of the dearest golfers that the team can pay. */
function withBest(world: World, lineup: Lineup, slot: number, field: Golfer[], next: Random): Lineup {
  const others = lineup.filter((_, index) => index !== slot)
  const rest = CAP - costOf(world, others)
  const payable = field.filter(({ id, salary }) => salary <= rest && !lineup.includes(id)).slice(0, 8)
  return payable.length ? lineup.with(slot, pick(payable, next).id) : lineup
}
