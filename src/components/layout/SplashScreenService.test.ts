/*
 * Follows the splash on a simulated phone through fake time: waiting for the settings, hiding
 * after a delay or by itself, and being shown again. The tests compare what the phone shows with
 * `isShown`, since the two differ while a hide is waiting.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { type Phone, installPhone } from '../../../local/phone'
import { useSplashScreenService } from './SplashScreenService'

let phone: Phone
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  vi.useFakeTimers()
  phone = installPhone('google')
})
afterEach(() => void vi.useRealTimers())

it('hides half a second after the settings have loaded, once', async () => {
  phone.hold('storage.get')
  phone.hold('secure.get')
  const splash = useSplashScreenService()
  const hidden = splash.hide()
  await pass(5000)
  expect(phone.shown.splash).toBe(true)
  phone.mend('storage.get')
  phone.mend('secure.get')
  await pass(499)
  expect([phone.shown.splash, splash.isShown()]).toEqual([true, false])
  await pass(1)
  expect(phone.shown.splash).toBe(false)
  expect(await hidden).toBe(true)
  expect(await splash.hide()).toBe(false)
})

it('hides by itself when no code hides it', async () => {
  const splash = useSplashScreenService()
  // Lets the settings finish loading; until then `hide` and `show` would wait for `app:started`.
  await pass(0)
  void splash.hide(0)
  expect(await splash.show()).toBe(true)
  expect(await splash.show()).toBe(false)
  await pass(15_499)
  expect(phone.shown.splash).toBe(true)
  await pass(1)
  expect([phone.shown.splash, splash.isShown()]).toEqual([false, false])
})

it('an earlier hide does not close a splash that is shown again', async () => {
  const splash = useSplashScreenService()
  await pass(0)
  const hidden = splash.hide()
  // Cancels the pending hide, whose promise still resolves true. `false` sets no timer, so the
  // splash stays.
  await splash.show(false)
  await pass(1000)
  expect(await hidden).toBe(true)
  expect([phone.shown.splash, splash.isShown()]).toEqual([true, true])
})

it('does nothing in a browser', async () => {
  phone.bridge.splash = undefined
  const splash = useSplashScreenService()
  // Before the settings have started, `hide` would wait and then resolve true even without a
  // splash.
  await vi.waitUntil(() => useSettingsService().started)
  expect(await splash.hide()).toBe(false)
  expect(splash.isShown()).toBe(false)
})
