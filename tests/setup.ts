import { createPinia, setActivePinia } from 'pinia'
import { afterAll, afterEach, beforeEach, vi } from 'vitest'
import { createApp } from 'vue'
import { broadcast, forgetListeners } from '@/app/events'
import { installBridge } from '@/bridge'
import { browserBridge } from '@/bridge/browser'

// `waitFor` and `waitUntil` usually give up after one second. Wait longer, because the machine may be busy.
const { waitFor, waitUntil } = vi
vi.waitFor = (condition, options) => waitFor(condition, options ?? { timeout: 20_000 })
vi.waitUntil = (condition, options) => waitUntil(condition, options ?? { timeout: 20_000 })

// Each call of a service's function makes the Pinia of that service the active one. So a late reply to an app that a
// test has closed would bring back its services, and the test would go on with those. After each call, activate the
// former Pinia again.
vi.mock(import('pinia'), async (load) => {
  const pinia = await load()
  const keepActive =
    (act: (...values: unknown[]) => unknown) =>
    (...values: unknown[]) => {
      const active = pinia.getActivePinia()
      try {
        return act(...values)
      } finally {
        pinia.setActivePinia(active)
      }
    }
  function createPinia() {
    const services = pinia.createPinia()
    createApp({}).use(services)
    return services.use(({ store, options }) => {
      for (const name of Object.keys(options.actions)) store[name] = keepActive(store[name])
    })
  }
  return { ...pinia, createPinia }
})

// Before each test, reset everything, as if the app had just been installed.
beforeEach(() => {
  forgetListeners()
  if (typeof localStorage !== 'undefined') localStorage.clear()
  setActivePinia(createPinia())
  if (typeof window !== 'undefined' && window.phone) putPhoneAway()
})

/** Removes the scripted phone of the previous test, so that the next test runs in a plain browser. */
function putPhoneAway(): void {
  delete window.phone
  document.body.className = ''
  Reflect.deleteProperty(navigator, 'userAgent')
  installBridge(browserBridge())
}

// After each test, stop the app's timers. They would fail later, because the test's environment is gone. Code that is
// still loading would change the next test's stores, so wait for it.
afterEach(async () => {
  broadcast('app:paused')
  await vi.dynamicImportSettled()
})

const timers = new Set<ReturnType<typeof setTimeout>>()
const { setTimeout } = globalThis
globalThis.setTimeout = Object.assign((...timer: Parameters<typeof setTimeout>) => {
  const started = setTimeout(...timer)
  timers.add(started)
  return started
}, setTimeout)

// The app saves settings 50 ms after a change. After the last test, wait for that, and stop longer timers, such as that
// of a toast: they would fail without the page.
afterAll(async () => {
  vi.useRealTimers()
  await new Promise((done) => setTimeout(done, 60))
  for (const timer of timers) clearTimeout(timer)
})
