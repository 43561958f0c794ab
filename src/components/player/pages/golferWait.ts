import { HOUR, MINUTE } from '@/app/clock/calendar'

/** What a golfer's page knows when it decides when to look again. */
export interface Outlook {
  /** He plays, or his tournament has just gone on. */
  isPlayed: boolean
  /** His tournament is under way, with nobody on the course by now. */
  isBreak: boolean
  /** The last answer was about his tournament. */
  fits: boolean
  /** ms until his next tournament begins; negative when it should have begun. */
  start?: number
  /** 2 on a low battery, else 1. */
  batteryFactor: number
}

const SOON = MINUTE / 4

/** A tournament that is later than this has been put off. */
const LATE = HOUR / 2

/** Milliseconds to the next look; nothing when there is nothing to come today. */
export function golferWait({ isPlayed, isBreak, fits, start, batteryFactor }: Outlook): number | undefined {
  if (isPlayed) return SOON * batteryFactor
  const waits: number[] = []
  if (start !== undefined && start <= 0) waits.push((start > -LATE ? SOON : 5 * MINUTE) * batteryFactor)
  else if (start !== undefined && start <= 4 * HOUR) waits.push(start)
  if (isBreak) waits.push(5 * MINUTE * batteryFactor)
  if (fits) waits.push(15 * MINUTE * batteryFactor)
  return waits.length ? Math.min(...waits) : undefined
}
