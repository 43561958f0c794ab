import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, vi } from 'vitest'
import { broadcast, forgetListeners } from '@/app/events'
import { installBridge } from '@/bridge'
import { browserBridge } from '@/bridge/browser'

// On a busy machine the usual second isn't enough: whatever is waited for may take as long as its test.
const { waitFor, waitUntil } = vi
vi.waitFor = (condition, options) => waitFor(condition, options ?? { timeout: 20_000 })
vi.waitUntil = (condition, options) => waitUntil(condition, options ?? { timeout: 20_000 })

// Every test starts as a fresh launch of the app on an empty phone.
beforeEach(() => {
  forgetListeners()
  if (typeof localStorage !== 'undefined') localStorage.clear()
  setActivePinia(createPinia())
  if (typeof window !== 'undefined' && window.phone) putPhoneAway()
})

/** What the test before has played with: without one of its own, a test runs in a browser. */
function putPhoneAway(): void {
  delete window.phone
  document.body.className = ''
  Reflect.deleteProperty(navigator, 'userAgent')
  installBridge(browserBridge())
}

// Nothing goes on when it has ended: a clean-up a second later would find no phone.
afterEach(() => broadcast('app:paused'))
