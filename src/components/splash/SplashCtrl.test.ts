import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, type App } from 'vue'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { useGameService } from '@/components/game/GameService'
import { ask, tell } from '@/components/layout/popup'
import { useRedirectService } from '@/components/layout/RedirectService'
import { useSplashScreenService } from '@/components/layout/SplashScreenService'
import { useLoginService, type Member } from '@/components/login/LoginService'
import { useUpdateService } from '@/components/notify/UpdateService'
import { SplashCtrl } from './SplashCtrl'

const startPayment = vi.hoisted(() => vi.fn(async () => true))
vi.mock('@/components/layout/popup')
vi.mock('@/components/payment/stores/PaymentService', () => ({
  usePaymentService: () => ({ init: startPayment }),
}))

const member = { id: 7 } as unknown as Member
let app: App

/** Launches the app. `prepare` sets up the services before the start screen uses them. */
async function launch(prepare: () => void) {
  const settings = useSettingsService()
  await vi.waitUntil(() => settings.started)
  vi.spyOn(useSplashScreenService(), 'isShown').mockReturnValue(false)
  prepare()
  let screen!: ReturnType<typeof SplashCtrl>
  app = createApp({
    setup() {
      screen = SplashCtrl()
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  await vi.waitUntil(() => screen.status.value && screen.status.value !== 'init')
  await settled()
  return screen
}

/** Waits for redirects, and for the visitors' services, whose code is loaded first. */
async function settled() {
  await new Promise((done) => setTimeout(done, 50))
  await vi.dynamicImportSettled()
}

beforeEach(() => {
  location.hash = '#/'
  vi.clearAllMocks()
  vi.spyOn(window, 'fetch').mockRejectedValue(new Error('No server.'))
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => app.unmount())

const signedIn = () => vi.spyOn(useLoginService(), 'isLoggedIn').mockReturnValue(true)
const withToken = () => useSettingsService().set('authid', 'token')
const updateWaits = () => vi.spyOn(useUpdateService(), 'hasPending').mockReturnValue(true)
const offline = () => {
  useSettingsService().setOnline(false)
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
}

it.each([
  ['a signed-in member to the teams', signedIn, '#/member/teams'],
  [
    'a member with a token to the teams',
    () => {
      withToken()
      vi.spyOn(useLoginService(), 'restore').mockResolvedValue(member)
    },
    '#/member/teams',
  ],
  [
    'nobody elsewhere while a redirect is under way',
    () => {
      signedIn()
      useRedirectService().go('/member/team/7', 20)
    },
    '#/member/team/7',
  ],
  [
    'nobody anywhere when an update starts the app anew',
    () => {
      signedIn()
      updateWaits()
      vi.spyOn(useUpdateService(), 'apply').mockResolvedValue(true)
    },
    '#/',
  ],
  [
    'a member on when the update fails',
    () => {
      signedIn()
      updateWaits()
      vi.spyOn(useUpdateService(), 'apply').mockRejectedValue('Still here.')
    },
    '#/member/teams',
  ],
])('sends %s', async (_, prepare, address) => {
  const { status, isVisitor } = await launch(prepare)
  expect(location.hash).toBe(address)
  expect([status.value, isVisitor.value]).toEqual(['active', false])
  expect(startPayment).not.toHaveBeenCalled()
  expect(tell).not.toHaveBeenCalled()
})

it('welcomes a visitor when the stored sign-in has expired', async () => {
  const { isVisitor, isRegistration } = await launch(() => {
    withToken()
    vi.spyOn(useLoginService(), 'restore').mockRejectedValue(new Error('Login Failure'))
    vi.spyOn(useGameService(), 'isRegistration').mockReturnValue(true)
    useGameService().getDetails().registration = { END_DATE: '2024-08-25 23:59:59' }
  })
  expect([isVisitor.value, isRegistration.value, location.hash]).toEqual([true, '2024', '#/'])
  expect(startPayment).toHaveBeenCalledOnce()
})

it('reports a missing connection, but no problem with the storage', async () => {
  const restore = vi.spyOn(useLoginService(), 'restore')
  await launch(() => {
    withToken()
    offline()
    vi.spyOn(useCacheService(), 'supported').mockResolvedValue(false)
  })
  expect(restore).not.toHaveBeenCalled()
  expect(vi.mocked(tell).mock.calls.map(([title]) => title)).toEqual(['Network Error'])
  expect(ask).not.toHaveBeenCalled()
  expect(startPayment).not.toHaveBeenCalled()
})

it.each([
  ['a visitor’s services', () => Promise.reject(new Error('Login Failure')), '#/', 1],
  ['the stored sign-in', () => Promise.resolve(member), '#/member/teams', 0],
])('starts %s once the connection is back', async (_, answer, address, payments) => {
  await launch(() => {
    withToken()
    offline()
    vi.spyOn(useLoginService(), 'restore').mockImplementation(answer)
  })
  expect(startPayment).not.toHaveBeenCalled()
  useSettingsService().setOnline(true)
  await settled()
  expect(location.hash).toBe(address)
  expect(startPayment).toHaveBeenCalledTimes(payments)
})

it('empties a full storage when the member agrees, and keeps settings and game', async () => {
  const saved: string[] = []
  vi.mocked(ask).mockResolvedValue('delete')
  await launch(() => {
    vi.spyOn(useCacheService(), 'supported').mockRejectedValue({ status: 'storage' })
    vi.spyOn(useCacheService(), 'reset').mockImplementation(() => void saved.push('reset'))
    vi.spyOn(useSettingsService(), 'save').mockImplementation(async () => void saved.push('settings'))
    vi.spyOn(useGameService(), 'save').mockImplementation(() => void saved.push('game'))
  })
  expect(saved).toEqual(['reset', 'settings', 'game'])
})
