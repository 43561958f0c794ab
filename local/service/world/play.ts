import type { ForcedStatus, Tournament, Wall, World } from '../types'
import { DAY, MINUTE, hasEnded, isScoring, now, periodOf } from './calendar'
import { random, shuffled } from './random'

/**
 * Golfers play by a clock of their own. It follows the calendar until the controls stop it, move it or make it
 * faster. The scores show all holes that were played until then.
 */

const HOLES = 18
const ROUNDS = 4
const DAY_MINUTES = DAY / MINUTE
/** Minutes that a golfer needs for one hole. `TEE_SPAN` is the time between the first and the last start of a day. */
const PACE = 14
const TEE_SPAN = 400
/** Minutes after which all holes of a tournament have been played. */
export const END = ROUNDS * DAY_MINUTES

/** What one golfer plays on one day of a tournament. */
export interface Round {
  /** When the golfer starts, in minutes since the first golfer started on the first day. */
  tee: number
  /** The golfer's score after each hole, compared with par. The first number is always 0. */
  strokes: number[]
}

/** The rounds of all golfers by id: four for each, or two for those who don't reach the last two days. */
export type Cards = Map<string, Round[]>

export interface Progress {
  strokes: number
  /** How many rounds the golfer has finished. */
  rounds: number
  /** Holes played in the current round; null between rounds. */
  thru: number | null
}

// ---------------------------------------------------------------- the clock by which golfers play

function playClock(world: World, period: number): Wall {
  const { speed, from, since } = world.play
  const at = now(world)
  // The controls may have moved the clock during an earlier period. That doesn't affect this one.
  return since < periodOf(world, period)!.scoring.start ? at : from + speed * (at - since)
}

/** Returns how many minutes have passed since the tournament's first start. Negative before that. */
export function playMinute(world: World, tournament: Tournament): number {
  const { period, start, held = Infinity } = tournament
  if (hasEnded(world, period)) return END
  if (!isScoring(world, period)) return -1
  const minute = Math.floor((Math.min(playClock(world, period), held) - start) / MINUTE)
  return Math.max(-1, Math.min(END, minute))
}

export function setSpeed(world: World, speed: number): void {
  const at = now(world)
  const period = playing(world)[0]?.period
  world.play = { speed, from: period ? playClock(world, period) : at, since: at }
}

/** Lets golfers play one more hole, or to the end of the round or of the tournament. */
export function step(world: World, by: 'hole' | 'round' | 'end'): void {
  const tournament = playing(world).at(-1)
  if (!tournament) return
  const minute = playMinute(world, tournament)
  const ends = roundEnds(world, tournament)
  const round = ends.findIndex((end) => minute < end)
  if (round < 0) return
  const firstTee = round * DAY_MINUTES
  const next = { hole: Math.max(minute, firstTee) + PACE, round: ends[round]!, end: ends.at(-1)! }[by]
  const since = now(world)
  world.play = { ...world.play, from: tournament.start + next * MINUTE, since }
}

/** Suspends, cancels or postpones a tournament. With null, it goes on. */
export function force(world: World, tournament: Tournament, status: ForcedStatus): void {
  const minute = playMinute(world, tournament)
  tournament.forced = status
  tournament.held = status === 'Suspended' ? tournament.start + minute * MINUTE : undefined
}

function playing(world: World): Tournament[] {
  return [...world.tournaments.values()].filter(({ period }) => isScoring(world, period))
}

// ---------------------------------------------------------------- golfers' rounds

const dealt = new WeakMap<Tournament, Cards>()

export function cards(world: World, tournament: Tournament): Cards {
  let held = dealt.get(tournament)
  if (!held) dealt.set(tournament, (held = deal(world, tournament)))
  return held
}

function deal(world: World, { id, field, withdrawn }: Tournament): Cards {
  const starters = field.filter((golfer) => !(golfer in withdrawn))
  const rounds = new Map(starters.map((golfer) => [golfer, roundsOf(world, golfer, id)]))
  const total = (golfer: string, count: number) =>
    rounds
      .get(golfer)!
      .slice(0, count)
      .reduce((sum, strokes) => sum + strokes[HOLES]!, 0)
  const ranked = (golfers: string[], count: number) =>
    [...golfers].sort((a, b) => total(a, count) - total(b, count))

  // Golfers who start early on the first day start late on the second. On the last two days, the leaders start last.
  const draw = shuffled(starters, random(world.seed, id, 'draw'))
  const middle = Math.ceil(draw.length / 2)
  const afterTwo = ranked(starters, 2)
  const line = total(afterTwo[middle - 1]!, 2)
  const made = afterTwo.filter((golfer) => total(golfer, 2) <= line)
  const orders = [
    draw,
    [...draw.slice(middle), ...draw.slice(0, middle)],
    [...made].reverse(),
    ranked(made, 3).reverse(),
  ]

  const cards: Cards = new Map(starters.map((golfer) => [golfer, []]))
  for (const [round, order] of orders.entries()) {
    const size = round < 2 ? 3 : 2
    const groups = Math.ceil(order.length / size)
    for (const [place, golfer] of order.entries()) {
      const tee = round * DAY_MINUTES + Math.round((Math.floor(place / size) * TEE_SPAN) / groups)
      cards.get(golfer)!.push({ tee, strokes: rounds.get(golfer)![round]! })
    }
  }
  return cards
}

/** Makes up a golfer's rounds. Golfers with a higher salary play better on most days. */
function roundsOf(world: World, golfer: string, tournament: string): number[][] {
  const { salary, seed } = world.golfers.get(golfer)!
  const next = random(world.seed, seed, tournament)
  const form = 0.006 * (salary - 12) + 0.12 * (next() - 0.5)
  return Array.from({ length: ROUNDS }, () => {
    const strokes = [0]
    for (let hole = 1; hole <= HOLES; hole++) strokes.push(strokes[hole - 1]! + toPar(next(), form))
    return strokes
  })
}

function toPar(luck: number, form: number): number {
  if (luck < 0.004) return -2
  if (luck < 0.2 + form) return -1
  if (luck < 0.82 + form / 2) return 0
  return luck < 0.975 ? 1 : 2
}

/** Returns how far a golfer has played after `minute` minutes of the tournament; null if they haven't started. */
export function progress(rounds: Round[], minute: number): Progress | null {
  if (minute < rounds[0]!.tee) return null
  let strokes = 0
  for (const [index, round] of rounds.entries()) {
    if (minute < round.tee) return { strokes, rounds: index, thru: null }
    const thru = Math.min(HOLES, Math.floor((minute - round.tee) / PACE))
    strokes += round.strokes[thru]!
    if (thru < HOLES) return { strokes, rounds: index, thru }
  }
  return { strokes, rounds: rounds.length, thru: null }
}

// ---------------------------------------------------------------- state of a tournament

const ends = new WeakMap<Cards, number[]>()

/** Returns when each round of a tournament ends, in minutes since its start. */
export function roundEnds(world: World, tournament: Tournament): number[] {
  const rounds = cards(world, tournament)
  let held = ends.get(rounds)
  if (!held) {
    const tees = (round: number) => [...rounds.values()].map((card) => card[round]?.tee ?? 0)
    held = Array.from({ length: ROUNDS }, (_, round) => Math.max(...tees(round)) + HOLES * PACE)
    ends.set(rounds, held)
  }
  return held
}

export function statusOf(world: World, tournament: Tournament): string {
  if (tournament.forced) return tournament.forced
  const minute = playMinute(world, tournament)
  if (minute < 0) return 'Not Started'
  const round = roundOf(world, tournament)
  if (minute < roundEnds(world, tournament)[round - 1]!) return `Round ${round}`
  return round < ROUNDS ? `End of Round ${round}` : 'Finished'
}

/** Returns the current or last round of a tournament. Before the tournament this is 1. */
export function roundOf(world: World, tournament: Tournament): number {
  const minute = Math.max(0, playMinute(world, tournament))
  return Math.min(ROUNDS, Math.floor(minute / DAY_MINUTES) + 1)
}

/** True if the live feeds contain this tournament: while golfers play, and for five minutes after each round. */
export function isOnAir(world: World, tournament: Tournament): boolean {
  if (!isScoring(world, tournament.period)) return false
  if (tournament.forced === 'Cancelled' || tournament.forced === 'Postponed') return false
  const minute = playMinute(world, tournament)
  const round = Math.floor(minute / DAY_MINUTES)
  return minute >= 0 && round < ROUNDS && minute < roundEnds(world, tournament)[round]! + 5
}

/** Returns when the tournament ended; null if it isn't over. */
export function finishedAt(world: World, tournament: Tournament): Wall | null {
  if (statusOf(world, tournament) !== 'Finished') return null
  return tournament.start + roundEnds(world, tournament)[ROUNDS - 1]! * MINUTE
}
