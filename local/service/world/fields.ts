import * as golferData from '../data/golfers'
import { CANCELLED, WITHOUT_GOLFERS, directions, tournaments, weather } from '../data/tournaments'
import type { Golfer, Tournament, Weather, World } from '../types'
import { below, pick, random, type Random } from './random'

export function seedGolfers(seed: number): Map<string, Golfer> {
  return new Map(golferData.golfers.map((_, index) => golfer(index, seed)).map((one) => [one.id, one]))
}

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

/** Adds all tournaments with their golfers. Their dates are set later, because they depend on the scene. */
export function seedTournaments(world: World): void {
  for (const [index] of tournaments.entries()) {
    const one = tournament(world, index)
    world.tournaments.set(one.id, one)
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
  // Choose the golfers who take part. Those with a higher salary play in more tournaments.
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

/** Returns the reason for an injury: "Wrist" for "Out: wrist". */
function reason(injury: string): string {
  const text = injury.split(': ')[1]!
  return text[0]!.toUpperCase() + text.slice(1)
}

/** On this day of the season there is no wind. Days are counted from 0, four for each tournament. */
const CALM = 9

function weatherOf(index: number, next: Random): Weather[] {
  return Array.from({ length: 4 }, (_, offset) => {
    const day = index * 4 + offset
    const sky = { type: weather[day % weather.length]!, temp: 58 + below(30, next) }
    const wind = { wind: `${2 + below(16, next)} mph`, direction: pick(directions, next) }
    return day === CALM ? sky : { ...sky, ...wind }
  })
}
