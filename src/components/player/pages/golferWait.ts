import { HOUR, MINUTE } from '@/app/clock/calendar'

/** The facts that decide when a golfer's page refreshes next. */
export interface Outlook {
  /** The golfer is playing, or their tournament has just resumed. */
  isPlayed: boolean
  /** The golfer's tournament is under way, but nobody is on the course now. */
  isBreak: boolean
  /** The last feed contained the golfer's tournament. */
  fits: boolean
  /** ms until the golfer's next tournament begins; negative if it should have begun. */
  start?: number
  /** 2 on a low battery, else 1. */
  batteryFactor: number
}

const SOON = MINUTE / 4

/** A tournament that is later than this has probably been postponed. */
const LATE = HOUR / 2

/** ms until the next refresh; `undefined` when nothing more will happen today. */
export function golferWait({ isPlayed, isBreak, fits, start, batteryFactor }: Outlook): number | undefined {
  if (isPlayed) return SOON * batteryFactor
  const waits: number[] = []
  if (start !== undefined && start <= 0) waits.push((start > -LATE ? SOON : 5 * MINUTE) * batteryFactor)
  else if (start !== undefined && start <= 4 * HOUR) waits.push(start)
  if (isBreak) waits.push(5 * MINUTE * batteryFactor)
  if (fits) waits.push(15 * MINUTE * batteryFactor)
  return waits.length ? Math.min(...waits) : undefined
}
