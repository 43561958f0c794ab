import { beforeEach, expect, it, vi } from 'vitest'
import { useGameService } from '@/components/game/GameService'
import LoginPage from '@/components/login/form.vue'
import { LoginTabCtrl } from '@/components/login/LoginTabCtrl'
import JoinPage from '@/components/login/register.vue'
import { startGameServer } from '../../../tests/gameServer'
import { openPage } from '../../../tests/openScreen'
import SignUpPage from './index.vue'

vi.mock('@/components/layout/popup')
vi.mock('@/components/layout/AppWindow.vue', () => import('../../../tests/PlainWindow'))

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-12-01T12:00:00'), toFake: ['Date'] })
  return () => vi.useRealTimers()
})

const pages = { '/auth/reg': SignUpPage, '/auth/login': LoginPage, '/auth/join': JoinPage }

it.each<[string, keyof typeof pages, string]>([
  ['live', '/auth/reg', 'Set up your team in just 3 easy steps. Full Name'],
  [
    'live',
    '/auth/reg',
    'US or Canada residents only. Not available to residents of AZ at this time. Already',
  ],
  ['last-days', '/auth/reg', 'Set up your team in just 3 easy steps. Hurry! Registration ends'],
  [
    'off-season',
    '/auth/reg',
    'Golf sign-ups for the 2026 season have closed. Look for registration to open again in March 2027',
  ],
  ['live', '/auth/login', 'Sign In New to QOR? Join today! Forgot your password?'],
  ['off-season', '/auth/login', 'Sign In Forgot your password? NOTE: You must have an active QOR account.'],
  ['live', '/auth/join', 'Sign up today! Full Name'],
  ['off-season', '/auth/join', 'Sign up today! Note: Team registration has already ended'],
])('in the scene "%s", the page %s says "%s"', async (scene, address, text) => {
  startGameServer(scene)
  await useGameService().load()
  const page = await openPage(address, pages[address], {}, LoginTabCtrl)
  await vi.waitFor(() => expect(page.read()).toContain(text))
})
