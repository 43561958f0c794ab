/*
 * Runs the settings service against a simulated phone whose storages are plain objects and whose
 * events are sent by the test. Time is simulated too, so delays of saving, starting and reporting
 * can be checked to the millisecond. Most tests prepare the storages, create the service, let time
 * pass, and then compare the storages and the recorded app events. Creating a fresh Pinia over the
 * same storages plays the part of a relaunch.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { listen, type AppEvents } from '@/app/events'
import { useCacheService } from '@/app/stores/CacheService'
import { installBridge, type Bridge, type ConnectionType } from '@/bridge'
import { browserBridge } from '@/bridge/browser'
import { installPhone } from '../../../local/phone'
import { useSettingsService } from './SettingsService'

/** Sets up a phone that keeps these settings. The test sends its events. */
function phone(config: Record<string, unknown> = {}) {
  // Both objects are returned to the test, which can fill them before the service starts and
  // inspect them afterwards. `native` holds the settings map under "config", `keyStore` the token
  // under "authid".
  const native: Record<string, unknown> = { config }
  const keyStore: Record<string, string> = {}
  const send = {} as Record<'Pause' | 'Resume' | 'Online' | 'Offline' | 'Battery', (fact?: unknown) => void>
  // Keeps just the latest listener, so after a relaunch on the same phone the events go to the new
  // service. An event can't be sent before the service has subscribed to it.
  const signal = (name: keyof typeof send) => (listener: (fact: never) => void) => {
    send[name] = listener as (fact?: unknown) => void
    return () => {}
  }
  let connection: ConnectionType = 'wifi'
  // `set` stores a clone, as a real storage would. Otherwise later changes to the service's map
  // would show up here without having been saved. Both are mocks, so that a test can delay or fail
  // a read and count the writes.
  const storage = {
    get: vi.fn(async (key: string) => native[key]),
    set: vi.fn(async (key: string, value: unknown) => void (native[key] = structuredClone(value))),
  }
  const secure = {
    get: async (key: string) => keyStore[key] ?? null,
    set: async (key: string, value: string) => void (keyStore[key] = value),
    remove: async (key: string) => void delete keyStore[key],
  }
  const bridge = {
    platform: { name: 'android', native: true, installer: 'com.android.vending', manufacturer: 'Google' },
    signals: {
      ready: Promise.resolve(),
      onPause: signal('Pause'),
      onResume: signal('Resume'),
      onOnline: signal('Online'),
      onOffline: signal('Offline'),
      onBattery: signal('Battery'),
    },
    storage,
    secure,
    network: { type: () => connection, onChange: () => () => {} },
  } as unknown as Bridge
  installBridge(bridge)
  // Changes what `type()` returns but tells nobody. A test that wants the service to notice must
  // also send Online or Offline.
  const connect = (type: ConnectionType) => void (connection = type)
  return { native, keyStore, secure, storage, send, connect }
}

/**
 * Records from the moment of the call. Call it before creating the service to see "app:started",
 * or after the start to leave that out.
 */
function recorded(): string[] {
  const events: string[] = []
  const names = ['started', 'paused', 'active', 'online', 'offline'].map((name) => `app:${name}`)
  for (const name of [...names, 'battery:critical', 'battery:ok'] as (keyof AppEvents)[]) {
    listen(name, () => void events.push(name))
  }
  return events
}

/**
 * The async variant also runs promise callbacks, so `pass(0)` lets pending storage answers arrive
 * without moving the clock.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  document.body.className = ''
})

describe('the start', () => {
  it("reads the phone's own copy, but keeps settings that were changed meanwhile", async () => {
    const { storage } = phone({ teamid: 7, rateapp: 3, 'notification.enabled': 'true', notify: null })
    let answer = (_: unknown) => {}
    // Read this before the next line, because the delayed answer there is meant for the service's
    // own read.
    const stored = await storage.get('config')
    storage.get.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    const events = recorded()
    const settings = useSettingsService()
    await pass(0)
    // The service counts as started while the phone's copy is still awaited, but the event has to
    // wait for that copy.
    expect([settings.started, events]).toEqual([true, []])

    settings.set('teamid', '9')
    await pass(50)
    // The usual 50 ms are over, yet nothing may be written: a map with just the new team id would
    // replace the stored one and lose `rateapp`.
    expect(storage.set).not.toHaveBeenCalled()
    answer(stored)
    await pass(0)
    expect(events).toEqual(['app:started'])
    // The team id 9 set meanwhile wins over the stored 7, and `rateapp` comes from the phone. The
    // text "true" has become a boolean, and the null entry is gone.
    expect(settings.config).toEqual({ teamid: '9', rateapp: 3, 'notification.enabled': true })
    expect(storage.set).toHaveBeenCalledExactlyOnceWith('config', settings.config)
  })

  it("continues if the phone's storage fails", async () => {
    const { storage } = phone()
    storage.get.mockRejectedValueOnce(new Error('broken'))
    const events = recorded()
    useSettingsService()
    await pass(0)
    expect(events).toEqual(['app:started'])
  })

  it("continues if the storages don't answer, and finds the token later", async () => {
    const { secure, storage, keyStore } = phone()
    keyStore.authid = 'tk-old'
    // Only the first read hangs. The later one by `findToken` gets the real answer.
    vi.spyOn(secure, 'get').mockReturnValueOnce(new Promise(() => {}))
    storage.get.mockReturnValueOnce(new Promise(() => {}))
    const events = recorded()
    const settings = useSettingsService()
    settings.set('teamid', 7)
    await pass(5100)
    expect(events).toEqual(['app:started'])
    // A token that couldn't be read must not be taken for a sign-out, so saving the team id leaves
    // it in the key store.
    expect(keyStore).toEqual({ authid: 'tk-old' })

    // The order matters: the token is still unknown when the first element is evaluated, and the
    // second one then reads it.
    expect([settings.isTokenKnown(), await settings.findToken()]).toEqual([false, true])
    expect(settings.get('authid')).toBe('tk-old')
  })

  it('removes the token after a sign-out, even if the key store failed at launch', async () => {
    const { secure, keyStore } = phone()
    keyStore.authid = 'tk-old'
    vi.spyOn(secure, 'get').mockRejectedValueOnce(new Error('locked'))
    const settings = useSettingsService()
    await pass(0)
    // The service holds no token at this point, since its read failed. The removal must reach the
    // key store nevertheless.
    settings.remove('authid')
    await pass(100)
    expect(keyStore).toEqual({})
  })

  it('keeps a member signed out whose token the key store failed to remove', async () => {
    const { secure, keyStore } = phone()
    keyStore.authid = 'tk-old'
    vi.spyOn(secure, 'remove').mockRejectedValueOnce(new Error('locked'))
    const startAgain = async () => {
      setActivePinia(createPinia())
      const settings = useSettingsService()
      await pass(100)
      return settings
    }
    let settings = await startAgain()
    settings.remove('authid')
    await pass(100)
    // The failed removal has left the token behind, so the next start would sign the member in
    // again if it relied on the key store alone.
    expect(keyStore).toEqual({ authid: 'tk-old' })

    settings = await startAgain()
    expect([settings.get('authid'), keyStore]).toEqual([undefined, {}])
    // A new sign-in must end the effect of the earlier sign-out, or the following start would drop
    // the new token as well.
    settings.set('authid', 'tk-new')
    await pass(100)
    expect((await startAgain()).get('authid')).toBe('tk-new')
  })
})

describe('an iPhone that has kept the token of a deleted app', () => {
  // The last column tells whether the token survives. A failed read doesn't prove that the
  // settings are gone, so it must not cost the member their sign-in.
  it.each<[string, () => void, boolean]>([
    ['forgets the token if there are no other settings', () => {}, false],
    [
      'keeps the token if there are settings on the phone',
      () => (window.phone!.state.storage.config = {}),
      true,
    ],
    [
      'keeps the token if there are settings in the page',
      () => {
        const cache = useCacheService()
        cache.set(cache.initialize('settings'), 'config', { teamid: 7 })
      },
      true,
    ],
    ["keeps the token if the phone's settings can't be read", () => window.phone!.fail('storage.get'), true],
  ])('%s', async (_, prepare, isKept) => {
    // The phone must exist before `prepare` changes it, and `prepare` must run before the service
    // is created and reads the storages.
    const { state } = installPhone('iphone', { secure: { authid: 'tk-old' } })
    prepare()
    const settings = useSettingsService()
    await pass(100)
    expect([settings.get('authid'), state.secure.authid]).toEqual(
      isKept ? ['tk-old', 'tk-old'] : [undefined, undefined],
    )
  })
})

describe('the settings map', () => {
  it('is saved once after several quick changes, and not if nothing has changed', async () => {
    const { storage, native } = phone()
    const settings = useSettingsService()
    await pass(0)
    settings.set('teamid', 7)
    await pass(49)
    // `set` returns the former value. This change comes 49 ms after the first and starts the 50 ms
    // anew, so 98 ms after the first change there is still no write.
    expect(settings.set('teamid', 8)).toBe(7)
    settings.set('rateapp', 2)
    settings.set('rateapp', '')
    await pass(49)
    expect(storage.set).not.toHaveBeenCalled()
    await pass(1)
    // The value is already 8, so this must not cause a second write.
    settings.set('teamid', 8)
    await pass(100)
    expect(storage.set).toHaveBeenCalledTimes(1)
    expect(native.config).toEqual({ teamid: 8 })
  })

  it("saves the member's token only in the key store", async () => {
    const { native, keyStore, send } = phone({ authid: 'tk-old' })
    let settings = useSettingsService()
    await pass(0)
    // A token found among the ordinary settings is moved to the key store and taken out of the
    // stored map.
    expect([settings.get('authid'), keyStore.authid, native.config]).toEqual(['tk-old', 'tk-old', {}])

    settings.set('authid', 'tk-new')
    settings.set('teamid', 7)
    // The system may end a paused app at once, so don't wait for the usual 50 ms.
    send.Pause()
    await pass(0)
    const copies = JSON.stringify([native.config, localStorage.getItem('qor/settings/config')])
    // Proves that both copies, the phone's and the page's, were really written. Otherwise the next
    // check would also pass with a copy missing.
    expect(copies).toMatch(/teamid.*teamid/)
    expect(copies).not.toContain('tk-')

    setActivePinia(createPinia())
    settings = useSettingsService()
    await pass(0)
    expect([settings.get('authid'), settings.get('teamid')]).toEqual(['tk-new', 7])
    settings.remove('authid')
    await pass(50)
    expect(keyStore).toEqual({})
  })
})

it('a browser tab keeps what the member has changed in another one, also their sign-out', async () => {
  installBridge(browserBridge())
  // With the reload suppressed, the old service lives on, and the test can see what it would still
  // write.
  vi.spyOn(location, 'reload').mockImplementation(() => {})
  const settings = useSettingsService()
  await pass(0)
  settings.set('authid', 'tk-old')
  await pass(100)
  const key = Object.keys(localStorage).find((name) => name.endsWith('settings/config'))!
  function otherTabSaves(config: object) {
    const newValue = `${Date.now()},;${JSON.stringify(config)}`
    localStorage.setItem(key, newValue)
    // Browsers send this event only to the other tabs, so the test has to dispatch it itself.
    window.dispatchEvent(Object.assign(new Event('storage'), { key, newValue }))
    return newValue
  }
  otherTabSaves({ authid: 'tk-old', notify: { news: false } })
  settings.set('rateapp', 2)
  await pass(100)
  // The other tab's `notify` is merged in before this tab saves `rateapp`. Writing the tab's own
  // map alone would have erased it.
  expect(localStorage.getItem(key)).toContain('"notify":{"news":false},"rateapp":2}')

  const latest = otherTabSaves({ teamid: 7 })
  expect(location.reload).toHaveBeenCalled()
  settings.set('rateapp', 3)
  await pass(100)
  // The other tab's map has no token, which means a sign-out. A change made before the reload
  // takes effect must not overwrite that map with this tab's older one.
  expect(localStorage.getItem(key)).toBe(latest)
})

describe('events', () => {
  async function started() {
    const device = phone()
    const settings = useSettingsService()
    await pass(0)
    return { ...device, settings, events: recorded() }
  }

  it('report a connection lost during a pause one second after the app is active again', async () => {
    const { send, connect, events } = await started()
    send.Pause()
    connect('none')
    send.Offline()
    send.Resume()
    await pass(200)
    // After 200 ms the app counts as active, but the lost connection is held back. It is reported
    // within the next 1000 ms.
    expect(events).toEqual(['app:paused', 'app:active'])
    await pass(1000)
    expect(events.slice(2)).toEqual(['app:offline'])
  })

  it('report a connection that came back during a pause', async () => {
    const { send, connect, events } = await started()
    connect('none')
    send.Offline()
    send.Pause()
    connect('4g')
    send.Online()
    send.Resume()
    await pass(2000)
    // Unlike a loss, a regained connection is reported before "app:active".
    expect(events).toEqual(['app:offline', 'app:paused', 'app:online', 'app:active'])
  })

  it('are not sent if the app is active for only a moment', async () => {
    const { send, settings, events } = await started()
    send.Pause()
    send.Resume()
    // Too short for "app:active", which the first test sees after 200 ms. The second pause must
    // also cancel it, so nothing follows in the next 2000 ms.
    await pass(100)
    send.Pause()
    await pass(2000)
    expect([settings.paused, events]).toEqual([true, ['app:paused']])
  })

  it('report the connection as soon as a reply proves it', async () => {
    const { send, settings, events } = await started()
    send.Offline()
    settings.sawConnection()
    // No time passes between the reply and this check, so the event must be sent synchronously.
    expect(events).toEqual(['app:offline', 'app:online'])
  })

  // Critical and low are different things: 4 and 5 send the critical event, while 8 and 9 are
  // merely "low". An unknown level (null) counts as "full" and ends the critical state. A level of
  // 0 is ignored, so the battery stays at 50.
  it.each([
    { levels: [4, 8], events: ['battery:critical', 'battery:ok'], battery: 'low' },
    { levels: [12, 9], events: [], battery: 'low' },
    { levels: [5, null], events: ['battery:critical', 'battery:ok'], battery: 'full' },
    { levels: [50, 0], events: [], battery: 50 },
  ])('for battery levels $levels are $events', async ({ levels, battery, events: expected }) => {
    const { send, settings, events } = await started()
    for (const level of levels) send.Battery({ level, plugged: false })
    expect([settings.battery, events]).toEqual([battery, expected])
  })
})
