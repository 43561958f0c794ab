import { HOUR, MINUTE } from '@/app/clock/calendar'

/** The facts that decide when a golfer's page is refreshed next. */
export interface Outlook {
  /** True if the golfer is on the course, or their tournament has just continued. */
  isPlayed: boolean
  /** True if the golfer's tournament has started but nobody is on the course now. */
  isBreak: boolean
  /** True if the last live feed had points or a tournament of this golfer. */
  fits: boolean
  /** ms until the golfer's next tournament starts; negative if it is late. */
  start?: number
  /** Waits are multiplied by this: 2 on a low battery, else 1. */
  batteryFactor: number
}

const SOON = MINUTE / 4

/** A tournament that is more than half an hour late was probably postponed, so check less often. */
const LATE = HOUR / 2

/** ms until the next refresh; `undefined` if no more play is expected today. */
export function golferWait({ isPlayed, isBreak, fits, start, batteryFactor }: Outlook): number | undefined {
  if (isPlayed) return SOON * batteryFactor
  const waits: number[] = []
  if (start !== undefined && start <= 0) waits.push((start > -LATE ? SOON : 5 * MINUTE) * batteryFactor)
  else if (start !== undefined && start <= 4 * HOUR) waits.push(start)
  if (isBreak) waits.push(5 * MINUTE * batteryFactor)
  if (fits) waits.push(15 * MINUTE * batteryFactor)
  return waits.length ? Math.min(...waits) : undefined
}
