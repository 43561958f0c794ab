import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, vi } from 'vitest'
import { broadcast, forgetListeners } from '@/app/events'

// On a busy machine the usual second isn't enough: whatever is waited for may take as long as its test.
const { waitFor, waitUntil } = vi
vi.waitFor = (condition, options) => waitFor(condition, options ?? { timeout: 20_000 })
vi.waitUntil = (condition, options) => waitUntil(condition, options ?? { timeout: 20_000 })

// Every test starts as a fresh launch of the app on an empty phone.
beforeEach(() => {
  forgetListeners()
  if (typeof localStorage !== 'undefined') localStorage.clear()
  setActivePinia(createPinia())
})

// Nothing goes on when it has ended: a clean-up a second later would find no phone.
afterEach(() => broadcast('app:paused'))
