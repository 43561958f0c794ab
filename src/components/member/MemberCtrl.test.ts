import { beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { useTradeService } from '@/components/team/trade/TradeService'
import { installPhone } from '../../../local/phone'
import { startGameServer } from '../../../tests/gameServer'
import { MemberCtrl } from './MemberCtrl'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

beforeEach(() => {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {})
})

/** The frame around My Teams, for one of the seeded members. */
async function enter(user: string, scene?: string) {
  installPhone('google')
  startGameServer(scene)
  const settings = useSettingsService()
  await vi.waitFor(() => expect(settings.started).toBe(true))
  await useGameService().load()
  await useLoginService().login({ email: `${user}@example.com`, password: 'birdie18' })

  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:rest(.*)*', component: { render: () => null } }],
  })
  await router.push('/member/teams')
  let frame!: ReturnType<typeof MemberCtrl>
  const setup = () => {
    frame = MemberCtrl()
    return () => null
  }
  createApp({ setup }).use(router).mount(document.createElement('div'))
  return { frame, router }
}

it.each([
  ['live', 'rowan', true, false, true],
  // Holds the one free team already.
  ['live', 'three', true, false, false],
  ['picking', 'noteam', true, true, true],
  // Holds as many teams as the game allows.
  ['live', 'premium', false, false, false],
  ['off-season', 'noteam', false, false, false],
])('tells what is open: %s, %s', async (scene, user, isRegistration, isChangeTeam, isFree) => {
  const { config } = (await enter(user, scene)).frame
  expect([!!config.isRegistration, config.isChangeTeam, config.isFreeRegistration]).toEqual([
    isRegistration,
    isChangeTeam,
    isFree,
  ])
})

it('asks before trades are lost to another team', async () => {
  const { frame, router } = await enter('three')
  const [first, , third] = frame.teams.value
  frame.setTeamId(first!.id)
  const trades = useTradeService()
  vi.spyOn(trades, 'countTrades').mockReturnValue(1)
  const reset = vi.spyOn(trades, 'reset').mockImplementation(() => {})
  const scores = `/member/team/${third!.id}/boxscore`

  vi.mocked(ask).mockResolvedValueOnce('cancel')
  await frame.openTeam(third!, scores)
  expect(vi.mocked(ask).mock.calls[0]![0].text).toContain('cancel your 1 pending trade?')
  expect([frame.team.value, reset.mock.calls.length]).toEqual([first, 0])

  vi.mocked(ask).mockResolvedValueOnce('ok')
  await frame.openTeam(third!, scores)
  expect([frame.team.value, reset.mock.calls.length]).toEqual([third, 1])
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(`/member/team/${third!.id}/roster`))
})
