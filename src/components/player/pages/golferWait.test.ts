/*
 * Checks the wait before a golfer's page is refreshed, one outlook per row.
 */
import { expect, it } from 'vitest'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { golferWait, type Outlook } from './golferWait'

/**
 * Gives no reason to refresh, so a row's wait comes only from the fields it sets.
 */
const quiet: Outlook = { isPlayed: false, isBreak: false, fits: false, batteryFactor: 1 }

// The shortest wait wins: 5 minutes for a break beat 15 for a fitting feed. A low battery doesn't
// stretch the time until a start that is still ahead.
it.each<[string, Partial<Outlook>, number | undefined]>([
  ['while the golfer plays', { isPlayed: true }, MINUTE / 4],
  ['while the golfer plays, on a low battery', { isPlayed: true, batteryFactor: 2 }, MINUTE / 2],
  ['until play that is near', { start: 4 * HOUR, batteryFactor: 2 }, 4 * HOUR],
  ['not at all for play that is far', { start: 4 * HOUR + 1 }, undefined],
  ['for play that should have begun', { start: -MINUTE }, MINUTE / 4],
  ['for play that was put off', { start: -HOUR }, 5 * MINUTE],
  ['between the rounds', { isBreak: true, fits: true }, 5 * MINUTE],
  ['after an answer that has the golfer’s tournament', { fits: true, start: HOUR }, 15 * MINUTE],
])('waits %s', (_, outlook, wait) => {
  expect(golferWait({ ...quiet, ...outlook })).toBe(wait)
})
