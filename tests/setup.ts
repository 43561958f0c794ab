import { createPinia, setActivePinia } from 'pinia'
import { afterAll, afterEach, beforeEach, vi } from 'vitest'
import { broadcast, forgetListeners } from '@/app/events'
import { installBridge } from '@/bridge'
import { browserBridge } from '@/bridge/browser'

// Wait longer than the default of one second, because the machine may be busy.
const { waitFor, waitUntil } = vi
vi.waitFor = (condition, options) => waitFor(condition, options ?? { timeout: 20_000 })
vi.waitUntil = (condition, options) => waitUntil(condition, options ?? { timeout: 20_000 })

// Before each test, reset everything as after a new installation.
beforeEach(() => {
  forgetListeners()
  if (typeof localStorage !== 'undefined') localStorage.clear()
  setActivePinia(createPinia())
  if (typeof window !== 'undefined' && window.phone) putPhoneAway()
})

/** Removes the scripted phone of the previous test, so that a test without a phone runs in a plain browser. */
function putPhoneAway(): void {
  delete window.phone
  document.body.className = ''
  Reflect.deleteProperty(navigator, 'userAgent')
  installBridge(browserBridge())
}

// After a test, stop all timers. A clean-up that runs later would fail, because the phone is gone.
afterEach(() => broadcast('app:paused'))

// The app saves settings 50 ms after a change. Wait for that after the last test.
afterAll(async () => {
  vi.useRealTimers()
  await new Promise((done) => setTimeout(done, 60))
})
