import { count, sameId } from '@/app/readers'
import type { StandingsRow } from './standingsRecord'

type Order = (a: StandingsRow, b: StandingsRow) => number

/** A team without a place sorts last. */
const place = (rank?: number) => rank || Infinity
const ascending = (a: number, b: number) => (a === b ? 0 : a - b)

const byRank: Order = (a, b) => ascending(place(a.rank), place(b.rank))
const byOverall: Order = (a, b) => ascending(place(a.overall), place(b.overall))
const byTotal: Order = (a, b) => (b.total ?? 0) - (a.total ?? 0)
const byWeek: Order = (a, b) => (b.week ?? 0) - (a.week ?? 0)
const byStanding: Order = (a, b) => Number(a.disqualified) - Number(b.disqualified)
const byName: Order = (a, b) =>
  Number(!a.name) - Number(!b.name) || (a.name ?? '').localeCompare(b.name ?? '') || count(a.id) - count(b.id)

/** Sorts by the first order; if two rows are equal there, by the next one, and so on. */
const combined =
  (...orders: Order[]): Order =>
  (a, b) => {
    for (const order of orders) {
      const difference = order(a, b)
      if (difference) return difference
    }
    return 0
  }

const regular = combined(byRank, byWeek, byStanding, byTotal, byName)
const playoffs = combined(byOverall, byRank, byTotal, byWeek, byStanding, byName)

/**
 * Returns the order of the best 100 teams. `round` is 0 in the regular season. With `league`, teams of that playoff
 * league come first.
 */
export function weeklyOrder(round: number, league?: number | string): Order {
  if (!round) return regular
  if (league === undefined) return playoffs
  const isIn = ({ playoffid }: StandingsRow) => Number(!sameId(playoffid, league))
  return combined((a, b) => isIn(a) - isIn(b), byRank, byOverall, byTotal, byWeek, byStanding, byName)
}
