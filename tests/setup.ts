import { createPinia, setActivePinia } from 'pinia'
import { beforeEach } from 'vitest'
import { forgetListeners } from '@/app/events'

// Every test starts as a fresh launch of the app on an empty phone.
beforeEach(() => {
  forgetListeners()
  if (typeof localStorage !== 'undefined') localStorage.clear()
  setActivePinia(createPinia())
})
