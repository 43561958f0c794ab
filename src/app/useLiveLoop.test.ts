/*
 * Checks when `useLiveLoop` runs its pass and when it must not, on fake timers and a simulated
 * phone. `showScreen` mounts a small screen whose setup creates the loop. The tests then change
 * the phone, the screen's visibility or the loop, move the clock on and count the passes.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, defineComponent, h, KeepAlive, nextTick, ref } from 'vue'
import { useSettingsService } from '@/app/settings/SettingsService'
import { installPhone, type Phone } from '../../local/phone'
import { useLiveLoop } from './useLiveLoop'

let phone: Phone

beforeEach(async () => {
  // The clock is faked first, so that timers started by the lines below run on it too.
  vi.useFakeTimers()
  phone = installPhone('google')
  useSettingsService()
  await vi.advanceTimersByTimeAsync(100)
  return () => vi.useRealTimers()
})

/** Shows a cached screen that refreshes once a minute. */
function showScreen(pass: (entered: boolean, isCurrent: () => boolean) => unknown = () => {}, options = {}) {
  const passes = vi.fn(pass)
  const visible = ref(true)
  // Set in the screen's setup, which `mount` runs synchronously, so it has a value before the
  // return.
  let loop!: ReturnType<typeof useLiveLoop<unknown>>
  const Screen = defineComponent(() => {
    loop = useLiveLoop({ pass: passes, wait: (_, batteryFactor) => 60_000 * batteryFactor, ...options })
    return () => h('div')
  })
  // Without a child, `KeepAlive` deactivates the screen instead of unmounting it, so the same loop
  // continues when `visible` turns true again.
  const app = createApp(() => h(KeepAlive, () => (visible.value ? h(Screen) : undefined)))
  app.mount(document.createElement('div'))
  return { passes, visible, loop, seconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000) }
}

it('has only one timer, however often it is started', async () => {
  const { passes, loop, seconds } = showScreen()
  void loop.run()
  void loop.run()
  loop.plan(30_000)
  passes.mockClear()
  // Passes are due after 30, 90 and 150 seconds. A timer left over from the earlier runs would add
  // more.
  await seconds(30 + 60 + 60)
  expect(passes).toHaveBeenCalledTimes(3)
})

it.each<[string, () => void, () => void]>([
  ['the app is paused', () => phone.pause(), () => phone.resume()],
  ['the connection is lost', () => phone.online(false), () => phone.online(true)],
  ['the battery is nearly empty', () => phone.battery(4), () => phone.battery(60)],
])('stops while %s and continues a second later', async (_, stop, start) => {
  const { passes, seconds } = showScreen()
  await seconds(10)
  stop()
  await seconds(3600)
  expect(passes).toHaveBeenCalledTimes(1)
  start()
  // Resuming plans a pass after 1 second, not after the full minute. The next one is due at 61
  // seconds, within the 61.5 that pass in all.
  await seconds(1.5)
  expect(passes).toHaveBeenCalledTimes(2)
  await seconds(60)
  expect(passes).toHaveBeenCalledTimes(3)
})

it('runs half as often on a low battery', async () => {
  phone.battery(8)
  const { passes, seconds } = showScreen()
  await seconds(119)
  expect(passes).toHaveBeenCalledTimes(1)
  await seconds(1)
  expect(passes).toHaveBeenCalledTimes(2)
})

it('stops when its screen is left, even if a reply arrives later', async () => {
  let answer = () => {}
  const { passes, visible, seconds } = showScreen(() => new Promise<void>((done) => (answer = done)))
  visible.value = false
  await nextTick()
  answer()
  await seconds(3600)
  const entries = () => passes.mock.calls.map(([entered]) => entered)
  expect(entries()).toEqual([true])
  visible.value = true
  await nextTick()
  // Each pass replaces `answer`, so this ends the second pass. Only then does the minute before
  // the third begin.
  answer()
  await seconds(60)
  expect(entries()).toEqual([true, true, false])
})

it('tells a pass whether it is the first one, and whether a newer one has begun', async () => {
  phone.pause()
  const seen: boolean[] = []
  const { passes, seconds } = showScreen(async (entered, isCurrent) => {
    seen.push(entered, isCurrent())
    phone.battery(4)
    seen.push(isCurrent())
  })
  await seconds(1)
  expect(passes).not.toHaveBeenCalled()
  // The run at mount ended early because of the pause, but it left the entry mark set. So the pass
  // that the timer starts still gets `entered` as true.
  phone.resume()
  await seconds(2)
  expect(seen).toEqual([true, true, false])
})

it('continues after a pass that fails', async () => {
  const { passes, seconds } = showScreen(() => Promise.reject(new Error('Not connected.')))
  await seconds(61)
  expect(passes).toHaveBeenCalledTimes(2)
})

it('keeps the display on only while the next pass is less than five minutes away', async () => {
  let wait = 60_000
  const { loop, visible, seconds } = showScreen(undefined, { keepsAwake: true, wait: () => wait })
  await seconds(1)
  expect(phone.shown.awake).toBe(true)
  wait = 3_600_000
  await loop.run()
  // A stopped loop releases the display with a delay, so the clock must move on before the check.
  // Leaving the screen, as at the end of this test, releases it at once.
  await seconds(1)
  expect(phone.shown.awake).toBe(false)
  wait = 60_000
  await loop.run()
  // This `wait` ignores the battery factor, so the next pass is still a minute away: the low
  // battery alone keeps the display from being held.
  phone.battery(8)
  await loop.run()
  await seconds(1)
  expect(phone.shown.awake).toBe(false)
  phone.battery(60)
  await loop.run()
  expect(phone.shown.awake).toBe(true)
  visible.value = false
  await nextTick()
  expect(phone.shown.awake).toBe(false)
})

it('reports an empty battery only while the screen is visible', async () => {
  const onBatteryCritical = vi.fn()
  const { visible, seconds } = showScreen(undefined, { onBatteryCritical })
  await seconds(1)
  phone.battery(4)
  expect(onBatteryCritical).toHaveBeenCalledTimes(1)
  phone.battery(60)
  visible.value = false
  await nextTick()
  phone.battery(4)
  expect(onBatteryCritical).toHaveBeenCalledTimes(1)
})

it('runs once a day even if the next pass is months away', async () => {
  const { passes, loop, seconds } = showScreen()
  // 90 days are 7,776,000,000 ms, which `plan` cuts to 86,400,000. The pass therefore comes at
  // second 86,400 and not one earlier.
  loop.plan(90 * 24 * 3_600_000)
  passes.mockClear()
  await seconds(24 * 3600 - 1)
  expect(passes).not.toHaveBeenCalled()
  await seconds(1)
  expect(passes).toHaveBeenCalledTimes(1)
})
