import { computed, ref } from 'vue'
import { count, figure, sameId } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { fullname, golferFacts } from '@/components/player/golferTexts'
import type { Player } from '@/components/player/playerRecord'
import type { PeriodStats, StatLine } from '@/components/player/readPeriodStats'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { periodName } from './golferPeriods'

/**
 * Returns the statistics that make up a period's points. While the golfer plays, the live feed brings a newer total
 * but no statistics. With one statistic or none, returns one line with this total.
 */
export function linesOf({ details = [], total, isLive }: PeriodStats): StatLine[] {
  if (!isLive || figure(total) === undefined || details.length > 1) return details
  return [{ name: 'Pts', ...details[0], value: total }]
}

interface Page {
  player?: Player
  periods: PeriodStats[]
  /** The beginning of the address that is reported as a page view. */
  trackPath: string
}

/**
 * Controls the card with a golfer's points in one week. The card follows live scores, because it reads the page's
 * records.
 */
export function usePeriodStats(page: () => Page) {
  const opened = ref<PeriodStats['id']>()
  const period = computed(() => page().periods.find(({ id }) => sameId(id, opened.value)))

  const peeked = computed(() => {
    const { player } = page()
    if (!period.value || !player) return undefined
    const { total, isLive, headline, change, event = [] } = period.value
    return {
      entry: {
        player: { ...player, salary: undefined, total: undefined, stats: linesOf(period.value) },
        total: figure(total),
        isLive,
        headline,
        change,
      },
      period: periodName(period.value),
      subtitle: (event.length === 1 && event[0]!.location) || golferFacts(player),
    }
  })

  function showStatsDetails(asked: PeriodStats): void {
    opened.value = asked.id
    const { player, trackPath } = page()
    const { url } = useGameService().getDetails()
    const title = `${fullname(player?.name)} ${count(asked.playoffs) > 0 ? 'Playoff ' : ''}${periodName(asked)}`
    if (url)
      useAnalyticsService().trackView({ location: `${url}${trackPath}${player?.id}/${asked.id}`, title })
  }

  return { peeked, showStatsDetails, closeStats: () => void (opened.value = undefined) }
}
