import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach } from 'vitest'
import { broadcast, forgetListeners } from '@/app/events'

// Every test starts as a fresh launch of the app on an empty phone.
beforeEach(() => {
  forgetListeners()
  if (typeof localStorage !== 'undefined') localStorage.clear()
  setActivePinia(createPinia())
})

// Nothing goes on when it has ended: a clean-up a second later would find no phone.
afterEach(() => broadcast('app:paused'))
