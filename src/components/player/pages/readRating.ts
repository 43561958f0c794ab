import { amount, count, sameId } from '@/app/readers'
import type { ValueRating } from '@/components/player/readBio'

/** Compares a golfer's points in one period with those of an average golfer. */
export interface Rating {
  /** "cold", "lukewarm", "warm", "hot" or "fire" */
  status: string
  /** "Last Week" or "This Week"; in the playoffs "Last Rnd" or "This Rnd". */
  period: string
  /** The lengths of two bars, in percent of the best golfer's points. */
  own: number
  average: number
}

interface Calendar {
  isScoring(week?: number): number | boolean
  isInPlayoffs(week: number): number | boolean
}

/** Returns `undefined` if the golfer has no rating. */
export function readRating(ratio: ValueRating | undefined, calendar: Calendar): Rating | undefined {
  if (!ratio?.status) return undefined
  const week = count(ratio.week)
  const isCurrent = week > 0 && sameId(calendar.isScoring(week), week)
  const inPlayoffs = week > 0 && !!calendar.isInPlayoffs(week)
  const points = amount(ratio.lastweek)
  const best = Math.max(amount(ratio.leader?.total), points, 0)
  return {
    status: ratio.status,
    period: `${isCurrent ? 'This' : 'Last'} ${inPlayoffs ? 'Rnd' : 'Week'}`,
    own: share(points, best),
    average: share(amount(ratio.average), best),
  }
}

/** Returns the length of a bar in percent. It is never quite empty or full, so that both ends are visible. */
const share = (points: number, best: number): number =>
  Math.min(Math.max(points > 0 ? Math.ceil((points / best) * 100) : 0, 4), 99)
