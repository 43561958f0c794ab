/*
 * Feeds `followTournaments` its own result again and again, as a screen would, to see when a
 * tournament drops out and which records survive.
 */
import { expect, it } from 'vitest'
import { followTournaments, isPlayed, type RunningTournament } from './liveTournaments'

const MINUTE = 60_000
const open = { id: '1', location: 'Open' }

/** Number of checks, `pause` ms apart, after which a tournament leaves the screen. Its status changes from `before` to `now`. */
function checksUntilGone(before: string, now: string | undefined, pause: number): number {
  let shown: RunningTournament[] = followTournaments([], [{ ...open, status: before }])
  for (let check = 1; check < 30; check++) {
    shown = followTournaments(shown, now ? [{ ...open, status: now }] : [], pause)
    if (!shown.length) return check
    // The age leaves 0 with the first feed that doesn't show play, well before the tournament
    // disappears.
    expect(isPlayed(shown)).toBe(false)
  }
  return Infinity
}

// Half a minute counts as a whole one, and the age starts from 1: after check 10 it is 11, above
// the limit of 10. With 2 minutes a check, 1 + 5 * 2 gets there at check 5.
it.each([
  ['ends', 'Round 4', 'Finished', 0.5, 10],
  ['ends and is checked less often', 'Round 4', 'Finished', 2, 5],
  ['is over for the day', 'End of Round 2', undefined, 0.5, 10],
  ['is missing from the feed during play', 'Round 2', undefined, 0.5, 1],
])('a tournament that %s leaves the screen after a while', (_, before, now, minutes, checks) => {
  expect(checksUntilGone(before, now, minutes * MINUTE)).toBe(checks)
})

it('keeps the records of known tournaments, and adds others at the end', () => {
  const [shown] = followTournaments([], [{ ...open, status: 'Round 1' }])
  const feed = [
    { id: 2, status: 'Suspended' },
    { id: 3, status: 'Not Started' },
    { id: 4, status: 'Cancelled' },
    { ...open, status: 'Round 2' },
  ]
  const next = followTournaments([shown!], feed)
  expect(next[0]).toBe(shown)
  // New tournaments are added in reverse feed order, so 3 precedes 2.
  expect(next.map(({ id, status }) => `${id} ${status}`)).toEqual([
    '1 Round 2',
    '3 Not Started',
    '2 Suspended',
  ])
})
