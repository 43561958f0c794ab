import { count, figure } from '@/app/readers'
import type { PeriodStats } from '@/components/player/readPeriodStats'
import { shortheadline } from '@/components/player/scoreTexts'

/** "Week 7", "Round 2" */
export const periodName = ({ id, playoffs }: Pick<PeriodStats, 'id' | 'playoffs'>): string =>
  count(playoffs) > 0 ? `Round ${count(playoffs)}` : id ? `Week ${id}` : ''

/** Points of the season so far; `undefined` before the first ones. */
export function seasonTotal(periods: PeriodStats[]): number | undefined {
  const totals = periods.flatMap(({ total }) => figure(total) ?? [])
  return totals.length ? totals.reduce((sum, points) => sum + points) : undefined
}

/** The golfer's result while the period is being played, otherwise the tournament. */
export function periodFacts(period: PeriodStats): string {
  const { headline, isLive, details, event = [] } = period
  const [tournament] = event
  if (headline && (isLive || !details?.length)) return shortheadline(headline)
  if (tournament?.status === 'bye') return 'BYE'
  if (event.length === 1 && tournament!.location) return tournament!.location
  return periodName(period) || 'Tournament'
}
