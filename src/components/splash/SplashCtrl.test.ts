/*
 * Checks where the start screen leads: members who stayed signed in go on to their teams, while
 * visitors stay and can sign in or up. Each test begins with a new simulated phone and game
 * server. `playedBefore` puts an earlier session in front, of which only the phone's state and the
 * server live on. `openStartScreen` then mounts the controller, and the tests wait for the address
 * or for the visitor's services.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, defineComponent, h, KeepAlive, nextTick, ref, type App } from 'vue'
import { broadcast, forgetListeners } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { ask, tell } from '@/components/layout/popup'
import { useRedirectService } from '@/components/layout/RedirectService'
import { useLoginService } from '@/components/login/LoginService'
import { useUpdateService } from '@/components/notify/UpdateService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone, type Phone } from '../../../local/phone'
import { startGameServer } from '../../../tests/gameServer'
import { playAs } from '../../../tests/playAs'
import { SplashCtrl } from './SplashCtrl'

vi.mock('@/components/layout/popup')

let server: ReturnType<typeof startGameServer>
let phone: Phone
let app: App | undefined

beforeEach(async () => {
  vi.clearAllMocks()
  server = startGameServer()
  // The address outlives a test. Left as it was, it could meet the next test's expectation before
  // the app has done anything.
  location.hash = '#/'
  phone = installPhone('google')
  await vi.waitUntil(() => useSettingsService().started)
})
afterEach(async () => {
  app?.unmount()
  // A late reply to the sign-out would tell the next test's app that there is a connection.
  server.holdReplies()
  useLoginService().logout()
  // The phone's splash screen is hidden 250 ms after a redirect. The next test must not get that.
  await new Promise((done) => setTimeout(done, 300))
})

/** A member uses the app, then closes it and opens it again. `change` runs before the app is closed. */
async function playedBefore(change = () => {}): Promise<void> {
  server = await playAs('rowan', '1501')
  // The token is saved a moment after signing in.
  await vi.waitUntil(() => Object.keys(phone.state.secure).length)
  change()
  // Has to come before the listeners are forgotten, or nothing in the old app would hear that it
  // is being closed.
  broadcast('app:paused')
  forgetListeners()
  // New stores know nothing of the sign-in, so the new app can learn of it only from the phone.
  setActivePinia(createPinia())
  // The state is copied, so that the closed app can't change what the new one finds.
  phone = installPhone('google', structuredClone(phone.state))
  await vi.waitUntil(() => useSettingsService().started)
}

/**
 * The token stays on the phone, so the app has to get the member from the server.
 */
const loseRecord = () => useLoginService().clearCache()
/**
 * Ends the tokens on the server only. The phone still holds its own and finds out when it uses it.
 */
const endSignIns = () => {
  for (const token of server.world.tokens.values()) token.ended = true
}

/** False while another screen is shown. The app keeps the start screen meanwhile. */
const isShown = ref(true)

/**
 * Runs the controller in a component's setup, where Vue's lifecycle hooks work. Mounting is
 * synchronous, so `screen` is set on return. KeepAlive keeps the component while `Other` is shown,
 * so the same `screen` remains valid when the start screen comes back.
 */
function openStartScreen() {
  let screen!: ReturnType<typeof SplashCtrl>
  const Start = defineComponent(() => {
    screen = SplashCtrl()
    return () => null
  })
  const Other = defineComponent(() => () => null)
  isShown.value = true
  app = createApp(() => h(KeepAlive, () => h(isShown.value ? Start : Other)))
  app.mount(document.createElement('div'))
  return screen
}

const address = (expected: string) => vi.waitFor(() => expect(location.hash).toBe(expected))
/**
 * Waits for payments too, because they start a while after the visitor has been recognized.
 */
const welcomed = ({ isVisitor }: ReturnType<typeof openStartScreen>) =>
  vi.waitUntil(() => isVisitor.value && usePaymentService().isInitialized())

it.each([
  ['with the record that the phone has kept', () => {}],
  ['when the phone has only kept the token', loseRecord],
])('opens the teams of a member who stayed signed in, %s', async (_, change) => {
  await playedBefore(change)
  openStartScreen()
  await address('#/member/teams')
  expect(useLoginService().getMember()).toMatchObject({ email: 'rowan@example.com' })
  // Payments are among the services for visitors, and a member who is sent straight on doesn't
  // start them here.
  expect(usePaymentService().isInitialized()).toBe(false)
})

it('offers to sign in or up after a member who stayed signed in has signed out', async () => {
  await playedBefore()
  const screen = openStartScreen()
  await address('#/member/teams')
  isShown.value = false
  // Vue swaps the screens on the next tick. Without this wait, both changes of `isShown` would
  // fall together and the start screen would never be left.
  await nextTick()
  useLoginService().logout()
  location.hash = '#/'
  isShown.value = true
  await welcomed(screen)
  expect(screen.isPassing.value).toBe(false)
  expect(screen.isRegistration.value).toMatch(/^20\d\d$/)
})

it('welcomes a member as a visitor when the server has ended the sign-in', async () => {
  await playedBefore(loseRecord)
  endSignIns()
  await welcomed(openStartScreen())
  expect(location.hash).toBe('#/')
  // A sign-in that has ended isn't reported; the member just finds the start screen.
  expect(tell).not.toHaveBeenCalled()
})

it('leaves a member on the address that another app opens', async () => {
  await playedBefore()
  // Asked for before the start screen opens, so that it competes with the usual way to the teams.
  useRedirectService().go('/member/team/1501', 20)
  openStartScreen()
  await address('#/member/team/1501')
})

it('opens new page content that was downloaded, and sends members on if that fails', async () => {
  await playedBefore()
  const updates = useUpdateService()
  updates.init()
  await vi.waitUntil(updates.isInitialized)
  phone.publish('23.09.01')
  await updates.checkForUpdate()
  // Only opening the new content fails. The download before it has gone through.
  phone.fail('updates.redirect')
  openStartScreen()
  // The noted version shows that the app has tried to open the new content. The address is still
  // unchanged then: the member is sent on only after the attempt has failed.
  await vi.waitFor(() => expect(useCacheService().get(openStore('update'), 'previous')).toBe('23.08.23'))
  expect(location.hash).toBe('#/')
  await address('#/member/teams')
})

it.each([
  ['the member’s sign-in', false],
  ['the services for visitors', true],
])('says that there is no connection, and starts %s once there is one', async (_, hasEnded) => {
  await playedBefore(loseRecord)
  // Decides what follows once the phone is online: a valid token leads to the teams, an ended one
  // to the welcome for visitors.
  if (hasEnded) endSignIns()
  phone.online(false)
  const screen = openStartScreen()
  await vi.waitFor(() => expect(tell).toHaveBeenCalled())
  // Compares the whole list, so a second message would fail the test.
  expect(vi.mocked(tell).mock.calls.map(([title]) => title)).toEqual(['Network Error'])
  expect(usePaymentService().isInitialized()).toBe(false)
  phone.online(true)
  if (hasEnded) await welcomed(screen)
  else await address('#/member/teams')
})

it('empties a full storage on request, but keeps the settings', async () => {
  const [settings, cache] = [useSettingsService(), useCacheService()]
  settings.set('teamid', '1501')
  const articles = openStore('gamenews')
  cache.set(articles, 'latest', 'A long article')
  // The answer is set up before the screen opens, because the question comes as soon as the
  // storage turns out not to work, which the next line pretends.
  vi.mocked(ask).mockResolvedValue('delete')
  vi.spyOn(cache, 'supported').mockResolvedValue(false)
  openStartScreen()
  await vi.waitFor(() => expect(cache.get(articles, 'latest')).toBeUndefined())
  expect(settings.get('teamid')).toBe('1501')
})
