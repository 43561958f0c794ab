/*
 * Runs `usePeriodLoop` in an otherwise empty screen under fake timers and counts its passes. The
 * screen's own `wait` plans nothing, so a pass after the first comes from a scoring date, from
 * `event:game` or from a retry after a failure.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, defineComponent, h } from 'vue'
import { useDateService } from '@/app/clock/DateService'
import { broadcast } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { installPhone } from '../../../local/phone'
import { usePeriodLoop } from './usePeriodLoop'

const MINUTE = 60_000

beforeEach(async () => {
  vi.useFakeTimers()
  installPhone('google')
  useSettingsService()
  await vi.advanceTimersByTimeAsync(100)
  return () => vi.useRealTimers()
})

function show(pass: () => unknown, waitAfterFailures?: number) {
  const passes = vi.fn(pass)
  const Screen = defineComponent(() => {
    usePeriodLoop({ pass: passes, wait: () => undefined, waitAfterFailures })
    return () => h('div')
  })
  createApp(Screen).mount(document.createElement('div'))
  const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * MINUTE)
  return { passes, minutes }
}

it('runs again when scoring begins or ends, and when its dates change', async () => {
  const at = (minutes: number) =>
    useDateService().format(new Date(useDateService().now().getTime() + minutes * MINUTE), 'iso')
  const { getDetails } = useGameService()
  Object.assign(getDetails(), { scoring: { PERIOD: 3, START_DATE: at(-60), END_DATE: at(90) } })
  const { passes, minutes } = show(() => {})
  // Scoring ends after 90 minutes, and the loop runs a second later. So minute 88 still has one
  // pass and minute 91 has two. No date lies ahead after that, and 3000 quiet minutes add nothing.
  await minutes(88)
  expect(passes).toHaveBeenCalledTimes(1)
  await minutes(3)
  expect(passes).toHaveBeenCalledTimes(2)
  await minutes(3000)
  expect(passes).toHaveBeenCalledTimes(2)
  broadcast('event:game')
  await minutes(1)
  expect(passes).toHaveBeenCalledTimes(3)
})

it.each([
  ['stops', undefined, 0],
  ['tries every hour', 60 * MINUTE, 2],
])('waits longer after each failure, and after the fifth %s', async (_, waitAfterFailures, more) => {
  const { passes, minutes } = show(() => Promise.reject(new Error('500')), waitAfterFailures)
  const counts: number[] = []
  for (const gap of [1, 2, 4, 8, 16]) {
    await minutes(gap - 0.5)
    counts.push(passes.mock.calls.length)
    await minutes(0.5)
  }
  // Each count is taken half a minute before the next retry is due, so a retry that came early
  // would raise it.
  expect(counts).toEqual([1, 2, 3, 4, 5])
  // The sixth pass has just failed. Within 121 minutes hourly tries come at 60 and 120, which
  // makes 8 passes; without `waitAfterFailures` it stays at 6.
  await minutes(121)
  expect(passes).toHaveBeenCalledTimes(6 + more)
})
