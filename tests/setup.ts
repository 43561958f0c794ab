import { createPinia, setActivePinia } from 'pinia'
import { afterAll, afterEach, beforeEach, vi } from 'vitest'
import { broadcast, forgetListeners } from '@/app/events'
import { installBridge } from '@/bridge'
import { browserBridge } from '@/bridge/browser'

// On a busy machine the default of one second is too short.
const { waitFor, waitUntil } = vi
vi.waitFor = (condition, options) => waitFor(condition, options ?? { timeout: 20_000 })
vi.waitUntil = (condition, options) => waitUntil(condition, options ?? { timeout: 20_000 })

// Every test starts like a first launch of the app.
beforeEach(() => {
  forgetListeners()
  if (typeof localStorage !== 'undefined') localStorage.clear()
  setActivePinia(createPinia())
  if (typeof window !== 'undefined' && window.phone) putPhoneAway()
})

/** Removes the previous test's phone, so that a test without one runs in a browser. */
function putPhoneAway(): void {
  delete window.phone
  document.body.className = ''
  Reflect.deleteProperty(navigator, 'userAgent')
  installBridge(browserBridge())
}

// Stop all timers after a test: a clean-up that runs later would fail without the phone.
afterEach(() => broadcast('app:paused'))

// Settings are saved 50 ms after a change, which may come from work that ends after the last test.
afterAll(async () => {
  vi.useRealTimers()
  await new Promise((done) => setTimeout(done, 60))
})
