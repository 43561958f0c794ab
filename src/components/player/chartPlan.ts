import { amount, count } from '@/app/readers'
import { abbrToStat } from './golferTexts'
import { PlayerConstants } from './PlayerConstants'
import type { PeriodStats } from './readPeriodStats'

/** A column of the chart. It has a bar if the golfer played. */
export interface Slot {
  label: string
  /** The height of the bar; missing if there is no bar. */
  value?: number
  /** The index of the period in the list that was passed to `planChart`. */
  position?: number
  isLive?: boolean
}

export interface ChartPlan {
  slots: Slot[]
  /** True if the bars are horizontal. This looks better with one or two bars. */
  isFlat: boolean
  /** The title of the axis with the weeks, or the tournament's name. */
  title?: string
  /** The title of the axis with the points. */
  measure?: string
}

interface Season {
  current: number | false
  /** The playoff round of a period; false in the regular season. */
  roundOf(period: number): number | boolean
}

const MOST = PlayerConstants.MAX_STATS_IN_GRAPH

/**
 * Plans a chart with one bar for each of the last periods. If the golfer has only one period so far, there is a bar
 * for each statistic that brought points.
 */
export const planChart = (periods: PeriodStats[], season: Season): ChartPlan =>
  periods.length === 1 ? planDetails(periods[0]!) : planPeriods(periods, season)

function planPeriods(periods: PeriodStats[], { current, roundOf }: Season): ChartPlan {
  const played = periods
    .map((period, position) => ({ period, position, number: count(period.id) }))
    .filter(({ number }) => number > 0)
    .sort((a, b) => a.number - b.number)
  const newest = current || played.length
  let first = Math.max(newest - MOST, 0) + 1
  let shown = played.filter(({ number }) => number >= first)
  if (!shown.length && played.length) {
    // The golfer hasn't played in any of the last periods, so show earlier ones.
    shown = played
    first = played[0]!.number
  }

  const slots: Slot[] = []
  let last = first - 1
  for (const { period, position, number } of shown) {
    const round = count(period.playoffs)
    // Add empty columns for periods without points, but not for those before the golfer's first period.
    for (let missed = last + 1; last && missed < number; missed++) {
      slots.push({ label: label(missed, round && round - (number - missed)) })
    }
    slots.push({
      label: label(number, round),
      value: height(period.total),
      position,
      isLive: isLive(period),
    })
    last = number
  }
  for (let missed = last + 1; missed <= Math.min(current || 0, first + MOST - 1); missed++) {
    slots.push({ label: label(missed, count(roundOf(missed))) })
  }

  return newest > 2
    ? { slots, isFlat: false, title: 'Points per Week' }
    : { slots, isFlat: true, title: 'Week', measure: 'QOR Points' }
}

function planDetails({ details = [], event = [], playoffs }: PeriodStats): ChartPlan {
  const slots = details
    .filter((line) => 'value' in line && !('protected' in line))
    .map(({ abbr, name, value }) => ({
      label: abbrToStat(abbr || name) || '-',
      value: height(value),
      position: 0,
    }))
  const isNamed = event.length === 1 || count(playoffs) > 0
  return {
    slots,
    isFlat: slots.length <= 2,
    title: isNamed ? event[0]?.location : undefined,
    measure: 'QOR Points',
  }
}

const label = (period: number, round: number) => (round > 0 ? `R${round}` : String(period))

/** Returns `undefined` if there are no points. For 0 points it returns a small height, so that the bar is visible. */
function height(points: unknown): number | undefined {
  const value = amount(points, NaN)
  return Number.isNaN(value) ? undefined : value || 0.25
}

export const isLive = ({ isLive, event = [] }: PeriodStats): boolean =>
  isLive ?? event.some((tournament) => tournament.isLive)

/**
 * Formats a number on the scale of points, for example "720 K". Returns an empty text for fractions, because there
 * are no half points.
 */
export function tickLabel(value: number): string {
  if (!Number.isInteger(value)) return ''
  if (value >= 1e7) return `${(value / 1e6).toFixed()} M`
  if (value >= 1e6) return `${(value / 1e6).toFixed(1)} M`
  if (value >= 1e4) return `${(value / 1e3).toFixed()} K`
  return value >= 1e3 ? `${(value / 1e3).toFixed(1)} K` : String(value)
}
