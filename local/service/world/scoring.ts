import type { Tournament, World } from '../types'
import { LAST, MINUTE, periodOf } from './calendar'
import { END, cards, playMinute, progress, roundEnds, type Progress } from './play'

/** A golfer's result in one period. */
export interface Result {
  tournament: string
  period: number
  /** The golfer's points. Null if they haven't started to play. */
  total: number | null
  /** Points of the substitute that Benchsafe counts. Missing if they are the same as `total`. */
  protected?: number
  /** True if the golfer withdrew before the tournament started. Benchsafe then counts a substitute. */
  withdrawn: boolean
  /** True while the golfer is on the course. */
  live: boolean
  headline: string
}

export type Results = Map<string, Result>

const memo = new WeakMap<Tournament, { key: string; results: Results }>()

export function tournamentResults(world: World, tournament: Tournament): Results {
  const minute = playMinute(world, tournament)
  const key = `${minute}|${tournament.forced}|${tournament.start}`
  const held = memo.get(tournament)
  if (held?.key === key) return held.results
  const results = score(world, tournament, minute)
  memo.set(tournament, { key, results })
  return results
}

/** Returns the final results of a tournament, even if it isn't over yet. */
export function outcome(world: World, tournament: Tournament): Results {
  return score(world, tournament, END)
}

/** Returns the results of all golfers in a period. No golfer plays in two tournaments of the same period. */
export function periodResults(world: World, period: number): Results {
  const ids = periodOf(world, period)?.tournaments ?? []
  const each = ids.map((id) => tournamentResults(world, world.tournaments.get(id)!))
  return each.length === 1 ? each[0]! : new Map(each.flatMap((results) => [...results]))
}

export function resultOf(world: World, golfer: string, period: number): Result | undefined {
  return periodResults(world, period).get(golfer)
}

function score(world: World, tournament: Tournament, minute: number): Results {
  const { id, withdrawn, forced } = tournament
  const calledOff = forced === 'Cancelled' || forced === 'Postponed'
  const begun = minute >= 0
  const results: Results = new Map()
  const add = (golfer: string, result: Partial<Result>) =>
    results.set(golfer, {
      tournament: id,
      period: tournament.period,
      total: null,
      withdrawn: false,
      live: false,
      headline: '',
      ...result,
    })

  if (calledOff) {
    for (const golfer of tournament.field) add(golfer, { total: begun && forced === 'Cancelled' ? 0 : null })
    return results
  }

  const [, cutAt] = roundEnds(world, tournament)
  const isCut = ({ rounds }: Progress, played: number) => played === 2 && rounds === 2 && minute >= cutAt!
  const ranking: { golfer: string; progress: Progress }[] = []
  for (const [golfer, rounds] of cards(world, tournament)) {
    const state = progress(rounds, minute)
    if (!state) add(golfer, { headline: `Tee time: ${clock(tournament.start + rounds[0]!.tee * MINUTE)}` })
    else if (isCut(state, rounds.length)) add(golfer, { total: 0, headline: `Cut: ${toPar(state.strokes)}` })
    else ranking.push({ golfer, progress: state })
  }

  ranking.sort((a, b) => a.progress.strokes - b.progress.strokes)
  const share = tournament.period === LAST ? 0.1 : 1
  for (let first = 0; first < ranking.length;) {
    const { strokes } = ranking[first]!.progress
    let next = first
    while (ranking[next]?.progress.strokes === strokes) next++
    const place = `${next - first > 1 ? 'T' : ''}${first + 1}`
    const total = earnings(tournament.purse * share, first, next)
    for (const { golfer, progress } of ranking.slice(first, next)) {
      add(golfer, { total, live: progress.thru !== null, headline: `${place}: ${standing(progress)}` })
    }
    first = next
  }

  for (const [golfer, reason] of Object.entries(withdrawn)) {
    const total = begun ? 0 : null
    const cover = begun && results.get(replacement(world, tournament, golfer) ?? '')?.total
    add(golfer, { total, withdrawn: true, headline: `WD: ${reason}`, ...(cover && { protected: cover }) })
  }
  return results
}

/**
 * Finds the substitute that Benchsafe counts for a golfer: the most expensive one who plays and doesn't cost more. If
 * several cost the same, takes the lowest id.
 */
function replacement(world: World, tournament: Tournament, golfer: string): string | undefined {
  const salary = (id: string) => world.golfers.get(id)!.salary
  return [...cards(world, tournament).keys()]
    .filter((id) => salary(id) <= salary(golfer))
    .sort((a, b) => salary(b) - salary(a) || Number(a) - Number(b))[0]
}

/** The prize money for each rank, in percent of the whole. */
const SHARES = [18, 11, 7, 5, 4.2, 3.6, 3.3, 3.1, 2.9, 2.7]
while (SHARES.length < 70) SHARES.push(SHARES.at(-1)! * 0.936)

/** Returns the prize money for golfers who share the ranks from `first` to before `next`. Each gets the same. */
function earnings(purse: number, first: number, next: number): number {
  const percent = SHARES.slice(first, next).reduce((sum, share) => sum + share, 0)
  // Sums of decimals can be slightly too low, so add a tiny amount before rounding down.
  return Math.floor((percent * purse) / 100 / (next - first) + 1e-6)
}

function standing({ strokes, rounds, thru }: Progress): string {
  if (thru !== null) return `Running, ${toPar(strokes)} thru ${thru}`
  return rounds === 4 ? toPar(strokes) : `End of Round ${rounds}, ${toPar(strokes)}`
}

function toPar(strokes: number): string {
  return strokes > 0 ? `+${strokes}` : strokes < 0 ? String(strokes) : 'E'
}

/** Writes a time as "8:40 AM". */
function clock(wall: number): string {
  const date = new Date(wall)
  const hours = date.getUTCHours()
  return `${hours % 12 || 12}:${String(date.getUTCMinutes()).padStart(2, '0')} ${hours < 12 ? 'AM' : 'PM'}`
}
