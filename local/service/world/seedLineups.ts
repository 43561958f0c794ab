import { members, rival } from '../data/members'
import type { Golfer, Lineup, Team, World } from '../types'
import { currentPeriod, now, periodOf } from './calendar'
import { CAP, NOBODY, costOf, setLineup } from './lineups'
import { below, pick, random, type Random } from './random'
import { outcome } from './scoring'

/** What a team can choose from when it changes its lineup in one period. */
interface Market {
  /** The golfers who play in the period, those that the team prefers first. */
  field: Golfer[]
  /** The team picks at random from so many golfers: the first ones that it can afford. */
  among: number
  next: Random
}

/** The lineups that were made so far, by seed and scene. Each test begins a new season, and making them takes long. */
const known = new Map<string, World['lineups']>()

/** Makes the lineups of all teams, in all periods until now. */
export function seedLineups(world: World): void {
  const key = `${world.seed}|${world.scene}`
  if (!known.has(key)) {
    makeLineups(world)
    known.set(key, world.lineups)
  }
  world.lineups = new Map([...known.get(key)!].map(([team, lineups]) => [team, new Map(lineups)]))
}

function makeLineups(world: World): void {
  if (now(world) < world.periods[0]!.trading.start) return
  const last = Math.max(1, currentPeriod(world))
  const fields = world.periods.slice(0, last).map(({ number }) => starters(world, number))
  const seeded = new Map(
    [rival, ...members.flatMap(({ teams = [] }) => teams)].map((team) => [team.id, team]),
  )
  for (const team of world.teams.values()) {
    const { lineup, lucky } = seeded.get(team.id) ?? {}
    const next = random(world.seed, team.id, 'lineups')
    const markets = fields.map((field, index): Market => {
      return lucky ? { field: bestFirst(world, field, index + 1), among: 1, next } : { field, among: 8, next }
    })
    tradeUntil(world, team, lineup ? Math.min(last, lineup.from - 1) : last, markets)
    if (lineup) setLineup(world, team.id, Math.min(last, lineup.from), lineup.golfers)
  }
}

/**
 * Returns the golfers who play in a period, the most expensive first. If there is no tournament, returns all golfers.
 */
function starters(world: World, period: number): Golfer[] {
  const fields = periodOf(world, period)!.tournaments.map((id) => world.tournaments.get(id)!)
  const plays = ({ id }: Golfer) => fields.some((one) => one.field.includes(id) && !(id in one.withdrawn))
  const golfers = [...world.golfers.values()]
  return (fields.length ? golfers.filter(plays) : golfers).sort((a, b) => b.salary - a.salary)
}

/** Sorts golfers by their final results, the best first. For teams that seem to know the results in advance. */
function bestFirst(world: World, field: Golfer[], period: number): Golfer[] {
  const results = periodOf(world, period)!.tournaments.map((id) => outcome(world, world.tournaments.get(id)!))
  const points = ({ id }: Golfer) => results.find((one) => one.has(id))?.get(id)?.total ?? 0
  return [...field].sort((a, b) => points(b) - points(a))
}

function tradeUntil(world: World, team: Team, last: number, markets: Market[]): void {
  let lineup = NOBODY
  for (let period = team.since; period <= last; period++) {
    const market = markets[period - 1]!
    const changes = changesOf(lineup, market)
    if (!changes) continue
    lineup =
      lineup === NOBODY
        ? firstLineup(world, market)
        : slotsToChange(lineup, changes, market).reduce(
            (held, slot) => filled(world, held, slot, market),
            lineup,
          )
    setLineup(world, team.id, period, lineup)
  }
}

/** Decides how many golfers a team trades this week, at most three. One golfer with a week off may stay. */
function changesOf(lineup: Lineup, { field, next }: Market): number {
  const absent = lineup.filter((id) => !field.some((golfer) => golfer.id === id)).length
  return Math.min(3, Math.max(absent - 1, below(3, next)))
}

/** Returns the places in the lineup whose golfers are traded. Golfers with a week off are traded first. */
function slotsToChange(lineup: Lineup, changes: number, { field, next }: Market): number[] {
  const plays = (id: string) => field.some((golfer) => golfer.id === id)
  return lineup
    .map((id, slot) => ({ slot, rank: (plays(id) ? 1 : 0) + next() }))
    .sort((a, b) => a.rank - b.rank)
    .slice(0, changes)
    .map(({ slot }) => slot)
}

/** Picks a team's first lineup. The first five golfers are random, but leave enough money for the sixth. */
function firstLineup(world: World, market: Market): Lineup {
  for (;;) {
    const five = new Set<string>()
    while (five.size < 5) five.add(pick(market.field, market.next).id)
    const rest = CAP - costOf(world, [...five])
    if (rest > 8 && rest < 25) return filled(world, [...five, ''], 5, market)
  }
}

const changed = (lineup: Lineup, slot: number, golfer: string): Lineup =>
  lineup.map((held, index) => (index === slot ? golfer : held))

function filled(world: World, lineup: Lineup, slot: number, { field, among, next }: Market): Lineup {
  const rest = CAP - costOf(world, changed(lineup, slot, ''))
  const payable = field.filter(({ id, salary }) => salary <= rest && !lineup.includes(id)).slice(0, among)
  return payable.length ? changed(lineup, slot, pick(payable, next).id) : lineup
}
