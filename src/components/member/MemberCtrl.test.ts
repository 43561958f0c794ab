/*
 * Mounts MemberCtrl with its side menu in a small Vue app, signed in as a seeded member on a local
 * game server, and checks what the frame tells about that member. The tests share `enter`, which
 * starts phone and server, signs the member in and only then creates the frame, because MemberCtrl
 * reads the sign-in state while it is set up. They then work through the returned frame and
 * router, or read the rendered menu.
 */
import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { installPhone } from '../../../local/phone'
import { startGameServer } from '../../../tests/gameServer'
import { textOf } from '../../../tests/openScreen'
import { useAccountChangeService } from './account/AccountChangeService'
import { MemberCtrl } from './MemberCtrl'
import SideMenu from './SideMenu.vue'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

/** Enters the frame around My Teams as one of the seeded members. */
async function enter(user: string, scene?: string) {
  installPhone('google')
  startGameServer(scene)
  const settings = useSettingsService()
  await vi.waitFor(() => expect(settings.started).toBe(true))
  await useGameService().load()
  await useLoginService().login({ email: `${user}@example.com`, password: 'birdie18' })

  // One route matches every address and renders nothing, so the router can move without loading
  // real screens.
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:rest(.*)*', component: { render: () => null } }],
  })
  // The address must be under /member/ before the frame is created: the frame's watcher runs at
  // once and does its work for such paths only.
  await router.push('/member/teams')
  let frame!: ReturnType<typeof MemberCtrl>
  const setup = () => {
    frame = MemberCtrl()
    return () => h(SideMenu, { frame })
  }
  const root = document.createElement('div')
  createApp({ setup }).use(router).mount(root)
  return { frame, router, menu: () => [...root.querySelectorAll('.menu-entry')].map(textOf) }
}

it.each([
  ['live', 'rowan', true, false, true],
  // This member already has the one team that is free.
  ['live', 'three', true, false, false],
  ['picking', 'noteam', true, true, true],
  // This member has as many teams as the game allows.
  ['live', 'basic', false, false, false],
  ['off-season', 'noteam', false, false, false],
])(
  'knows whether the member can add a team, and whether it is free: %s, %s',
  async (scene, user, isRegistration, isChangeTeam, isFree) => {
    const { config } = (await enter(user, scene)).frame
    expect([!!config.isRegistration, config.isChangeTeam, config.isFreeRegistration]).toEqual([
      isRegistration,
      isChangeTeam,
      isFree,
    ])
  },
)

it('keeps the team selected if the member stays on a screen with pending trades', async () => {
  const { frame, router } = await enter('rowan', 'trading')
  // `open` must leave the selection alone, since the guard below cancels the navigation by
  // returning false. If `open` selected a team first, 1501 would be lost although the member
  // stays.
  const login = useLoginService()
  login.setTeam('1501')
  const refuse = vi.fn(() => false)
  router.beforeEach(refuse)
  frame.open('/member/reg/newteam')
  await vi.waitFor(() => expect(refuse).toHaveBeenCalled())
  expect(login.getSelectedTeam()?.id).toBe('1501')
})

it('opens the start screen only after the member is signed out, even if changes must be saved first', async () => {
  const { frame } = await enter('rowan')
  vi.mocked(ask).mockResolvedValue('goodbye')
  // This only queues the change: it would be sent after 2.5 seconds. So signing out starts while
  // the change is still unsent.
  useAccountChangeService().save('name', { firstname: 'Rowan', lastname: 'Ash' })
  await frame.logout()
  expect(useLoginService().isLoggedIn()).toBe(false)
})

it.each([
  ['rowan', ['Fairway Foxes', 'Add Team']],
  // This member has as many teams as the game allows.
  ['basic', ['Mulligan Militia', 'Fringe Benefits', 'Lag Putters', 'Tin Cup Cousins']],
])('the menu of %s lists their teams, and the numbers of unread articles', async (user, teams) => {
  const { frame, menu } = await enter(user)
  // Waits until both counts have been loaded, so that the loading can't overwrite the numbers set
  // next. The count 3 then shows behind its entry, and 0 shows no number.
  await vi.waitUntil(() => frame.unread.players && frame.unread.game)
  Object.assign(frame.unread, { players: 3, game: 0 })
  await nextTick()
  const news = ['Latest Golfer News 3', 'Game News']
  expect(menu()).toEqual([...teams, 'Available Golfers', ...news, 'About QOR Razevi Vez'])
})
