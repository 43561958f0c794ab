import { createRequire } from 'node:module'
import { createPinia, setActivePinia, type Pinia } from 'pinia'
import { afterAll, afterEach, beforeEach, expect, vi } from 'vitest'
import type { EvaluatedModules } from 'vite/module-runner'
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
// newest Pinia again.
vi.mock(import('pinia'), async (load) => {
  const pinia = await load()
  let newest: Pinia | undefined
  const keepActive =
    (act: (...values: unknown[]) => unknown) =>
    (...values: unknown[]) => {
      try {
        return act(...values)
      } finally {
        pinia.setActivePinia(newest)
      }
    }
  function createPinia() {
    const services = (newest = pinia.createPinia())
    createApp({}).use(services)
    return services.use(({ store, options }) => {
      for (const name of Object.keys(options.actions)) store[name] = keepActive(store[name])
    })
  }
  return { ...pinia, createPinia }
})

// Tests cause failures on purpose, and the app logs them. Its lines begin with the name of their module: print them only
// if the test fails. Any other warning, for example from Vue, fails the test.
const { info, warn, error } = console
let lines: (() => void)[] = []
let warnings: unknown[] = []
for (const [level, print] of Object.entries({ info, warn, error }) as ['warn', typeof warn][])
  console[level] = (...parts) => {
    if (/^\[\w+:\d+\] /.test(String(parts[0]))) return void lines.push(() => print(...parts))
    print(...parts)
    warnings.push(parts[0])
  }
beforeEach(({ onTestFailed }) => {
  lines = []
  warnings = []
  onTestFailed(() => lines.forEach((print) => print()))
})
afterEach(() => expect(warnings).toEqual([]))

// A test without a game server of its own has no connection. Otherwise it would ask whatever runs on this machine.
if (typeof window !== 'undefined') window.fetch = () => Promise.reject(new TypeError('Failed to fetch'))

// Before each test, reset everything, as if the app had just been installed.
beforeEach(reset)

function reset(): void {
  forgetListeners()
  if (typeof localStorage !== 'undefined') localStorage.clear()
  setActivePinia(createPinia())
  if (typeof window === 'undefined') return
  // Remove the scripted phone of the previous test, so that the next test runs in a plain browser.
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

// One test file runs after the other in the same page. A page for each would take longer than most tests. So record
// the timers that a file starts and the listeners that it adds to the page.
const { setTimeout, setInterval } = globalThis
const timers: ReturnType<typeof setTimeout>[] = []
function recorded<Start extends typeof setTimeout | typeof setInterval>(start: Start): Start {
  const startAndRecord = (...timer: Parameters<typeof setTimeout>) => {
    const started = start(...timer)
    timers.push(started)
    return started
  }
  return Object.assign(startAndRecord, start)
}
globalThis.setTimeout = recorded(setTimeout)
globalThis.setInterval = recorded(setInterval)

const { cache } = createRequire(import.meta.url)
const globals = Object.keys(globalThis)
const page = typeof window === 'undefined' ? [] : [window, document]
const removals = page.map((target) => {
  const { addEventListener } = target
  const removals: (() => void)[] = [() => (target.addEventListener = addEventListener)]
  target.addEventListener = (...listener: Parameters<typeof document.addEventListener>) => {
    addEventListener.apply(target, listener)
    removals.push(() => target.removeEventListener(...listener))
  }
  return removals
})

// After the last test of a file, clear up all that it leaves behind, and load the app's code anew for the next file.
afterAll(async () => {
  vi.useRealTimers()
  // The app saves settings 50 ms after a change.
  await new Promise((done) => setTimeout(done, 60))
  for (const timer of timers) clearTimeout(timer)
  Object.assign(globalThis, { setTimeout, setInterval })
  Object.assign(vi, { waitFor, waitUntil })
  Object.assign(console, { info, warn, error })
  for (const remove of removals.flat()) remove()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  reset()
  if (page.length) {
    sessionStorage.clear()
    history.replaceState(null, '', '/')
    document.head.replaceChildren()
    document.body.replaceChildren()
    for (const element of [document.documentElement, document.body])
      for (const { name } of [...element.attributes]) element.removeAttribute(name)
  }
  // Remove what the app and its libraries have added to the page. Capacitor, for one, looks there only once whether it
  // runs in an app.
  for (const name of Object.keys(globalThis))
    if (!globals.includes(name)) Reflect.deleteProperty(globalThis, name)
  for (const file of Object.keys(cache)) if (file.includes('@capacitor')) delete cache[file]
  // Code that is still loading would come back after the reset, with the mocks of this file.
  await vi.dynamicImportSettled()
  vi.resetModules()
  // The next file would still get this file's mock of a module that both replace. Vitest offers no call for this.
  const { evaluatedModules } = (globalThis as unknown as { __vitest_worker__: VitestWorker })
    .__vitest_worker__
  for (const module of evaluatedModules.idToModuleMap.values())
    if (module.meta && 'mockedModule' in module.meta) evaluatedModules.invalidateModule(module)
})

interface VitestWorker {
  evaluatedModules: EvaluatedModules
}
