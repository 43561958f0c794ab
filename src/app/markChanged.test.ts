/*
 * Lets two overlapping calls run against a fake clock.
 */
import { expect, it, vi } from 'vitest'
import { markChanged, type Marked } from './markChanged'

it('marks changed points for five seconds, and for five more if they change again', () => {
  vi.useFakeTimers()
  const [team, golfer]: [Marked, Marked] = [{}, {}]
  markChanged(new Map([team, golfer].map((record) => [record, 'rose'])))
  vi.advanceTimersByTime(4000)
  markChanged(new Map([[team, 'fell']]))
  vi.advanceTimersByTime(4900)
  // At 8900 ms the first call's timer, due at 5000, has cleared only `golfer`. The second call,
  // due at 9000, still holds `team`.
  expect([team.change, golfer.change]).toEqual(['fell', undefined])
  vi.advanceTimersByTime(200)
  expect(team.change).toBeUndefined()
  vi.useRealTimers()
})
