import { count, figure } from '@/app/readers'
import type { PeriodStats } from '@/components/player/readPeriodStats'
import { shortheadline } from '@/components/player/scoreTexts'

/** For example "Week 7" or "Round 2". */
export const periodName = ({ id, playoffs }: Pick<PeriodStats, 'id' | 'playoffs'>): string =>
  count(playoffs) > 0 ? `Round ${count(playoffs)}` : id ? `Week ${id}` : ''

/** Adds up the points of the season. `undefined` if the golfer has none yet. */
export function seasonTotal(periods: PeriodStats[]): number | undefined {
  const totals = periods.flatMap(({ total }) => figure(total) ?? [])
  return totals.length ? totals.reduce((sum, points) => sum + points) : undefined
}

/** While the golfer plays, returns their result so far. Otherwise returns the name of the tournament. */
export function periodFacts(period: PeriodStats): string {
  const { headline, isLive, details, event = [] } = period
  const [tournament] = event
  if (headline && (isLive || !details?.length)) return shortheadline(headline)
  if (tournament?.status === 'bye') return 'BYE'
  if (event.length === 1 && tournament!.location) return tournament!.location
  return periodName(period) || 'Tournament'
}
