import { expect, it, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone } from '../../../local/phone'
import { openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { RosterCtrl } from './RosterCtrl'
import { TeamCtrl } from './TeamCtrl'
import { useTradeService } from './trade/TradeService'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

/** Opens the lineup of a team on a phone whose store sells Benchsafe. */
async function open(user: string, teamId: string, scene: string, prepare = async () => {}) {
  installPhone('google')
  await playAs(user, teamId, scene)
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  await prepare()
  const { screen } = await openScreen(`/member/team/${teamId}/roster`, RosterCtrl, { teamId }, TeamCtrl)
  await vi.waitUntil(() => screen.status.value === 'ready')
  return screen
}

it.each([
  ['a Complete team', 'rowan', '1501', 'trading', ['trade', 'protect']],
  ['a Complete team while trading is closed', 'rowan', '1501', 'live', ['protect']],
  ['a team with Benchsafe', 'three', '1509', 'trading', ['trade']],
  ['a Basic team', 'three', '1540', 'trading', ['trade', 'upgrade']],
  ['a disabled team', 'basic', '1571', 'trading', ['upgrade']],
])('offers %s only what it can use', async (_, user, team, scene, expected) => {
  const { canTrade, canProtect, canUpgrade } = await open(user, team, scene)
  const offers = { trade: canTrade, upgrade: canUpgrade, protect: canProtect }
  expect(Object.keys(offers).filter((name) => offers[name as keyof typeof offers].value)).toEqual(expected)
})

it('shows the saved golfers, not those whom the member has picked but not paid for', async () => {
  let saved: unknown[] = []
  const screen = await open('rowan', '1501', 'trading', async () => {
    const trades = useTradeService()
    await trades.getRoster()
    saved = trades.team.roster.map(({ player }) => player!.name)
    trades.trade('B3', { id: 1, name: 'Nobody, Ned' })
  })
  expect(screen.rows.value.map(({ slot }) => slot.player!.name)).toEqual(saved)
})

it('stops offering trades on an open lineup when trading closes', async () => {
  const { canTrade, period } = await open('rowan', '1501', 'trading')
  expect([canTrade.value, period.value]).toEqual([true, 'Week 13'])
  delete useGameService().getDetails().trading
  broadcast('event:game')
  expect([canTrade.value, period.value]).toEqual([false, undefined])
})
