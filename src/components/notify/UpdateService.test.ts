/*
 * Drives the update service against a simulated phone and game server. Every case begins with
 * `start`, which installs the phone and waits for the service; then it publishes content, changes
 * the phone or the server's reply, and reads the result from the service and the cache. `phone` is
 * shared, so nothing may touch it before `start` has run.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useFlashService, type FlashMessage } from '@/components/flash/FlashService'
import { type Phone, type PhoneKind, installPhone } from '../../../local/phone'
import { startGameServer } from '../../../tests/gameServer'
import { useUpdateService } from './UpdateService'

let phone: Phone
let server: ReturnType<typeof startGameServer>

beforeEach(() => {
  server = startGameServer()
})

async function start(kind: PhoneKind = 'google') {
  phone = installPhone(kind)
  await vi.waitUntil(() => useSettingsService().started)
  const updates = useUpdateService()
  updates.init()
  // `init` returns before its steps are loaded, so the status has to be polled.
  await vi.waitUntil(updates.isInitialized)
  return updates
}

/** The content that was downloaded for the next start. */
const waiting = () => useCacheService().get(openStore('update'), 'redirect')

// Changes are functions because `phone` is only assigned inside the test. The last two columns are
// the result of the check and the version left in the cache: over cellular, content is found
// (true) but not fetched (undefined).
it.each<[string, () => void, boolean, string | undefined]>([
  ['over Wi-Fi', () => {}, true, '23.09.01'],
  ['over cellular', () => phone.network('cellular'), true, undefined],
  ['with a wrong signature', () => phone.publish('23.09.01', { signed: false }), true, undefined],
  ['older than the app', () => phone.publish('23.08.01'), false, undefined],
])('new content %s', async (_, change, found, fetched) => {
  const updates = await start()
  phone.publish('23.09.01')
  change()
  expect(await updates.checkForUpdate()).toBe(found)
  expect([waiting(), updates.hasPending()]).toEqual([fetched, !!fetched])
  // The member isn't interrupted.
  expect(phone.state.pages.running).toBe('')
})

it('does nothing on a low battery, even if content was downloaded', async () => {
  const updates = await start()
  phone.publish('23.09.01')
  await updates.checkForUpdate()
  // A low battery makes `hasPending` false without removing the cached version, so the same
  // content counts again at 40.
  phone.battery(9)
  expect(updates.hasPending()).toBe(false)
  await expect(updates.apply()).rejects.toThrow()
  phone.battery(40)
  expect(updates.hasPending()).toBe(true)
})

it('keeps running when the restart with new content fails, and tries it only once', async () => {
  const updates = await start()
  phone.publish('23.09.01')
  await updates.checkForUpdate()
  phone.fail('updates.redirect')
  await expect(updates.apply()).rejects.toThrow('The app still runs.')
  // `isInitialized` would be false in the status 'failed'. Staying true, it shows that the service
  // goes on and only the pending content was dropped.
  expect([updates.hasPending(), updates.isInitialized()]).toEqual([false, true])
})

it('forgets content that is older than the app from the store', async () => {
  const updates = await start()
  useCacheService().set(openStore('update'), 'redirect', '23.08.01')
  // The order matters: `hasPending` removes the outdated entry, and `waiting` then finds it gone.
  // Versions are compared as strings.
  expect([updates.hasPending(), waiting()]).toEqual([false, undefined])
})

it.each<[string, string, string]>([
  ['an app from no store', '', 'New App Update available.'],
  ['one from a store', 'com.android.vending', ''],
])('%s that is too old for the newest content', async (_, installer, notice) => {
  const updates = await start('google')
  // `canPrompt` accepts only the source 'Android', so with 'Google' nothing is shown and the
  // joined text is ''.
  useSettingsService().source = installer ? 'Google' : 'Android'
  let shown: FlashMessage[] = []
  listen('flash:message', (messages) => (shown = messages as FlashMessage[]))
  const told = vi.fn()
  listen('app:upgrade', told)
  server.replies['/check-device'] = { data: { compatible: false } }
  expect(await updates.checkForUpdate()).toBe(false)
  expect([told.mock.calls.length, updates.isCompatible()]).toEqual([1, false])
  updates.showPrompt()
  expect(shown.map(({ text }) => String(text).replace(/<[^>]*>/g, '')).join()).toBe(notice)
  if (!notice) return
  // Closing the notice reaches `hidePrompt` through 'flash:cleanup', which matches the words "App
  // Update" and keeps the notice away for four days.
  useFlashService().dismiss(shown, 0)
  expect(updates.canPrompt()).toBe(false)
})
