import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { ask } from '@/components/layout/popup'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone } from '../../../local/phone'
import { openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { unrecordedPurchase } from '../../../tests/unrecordedPurchase'
import { MyTeamsCtrl } from './MyTeamsCtrl'
import { findPaidEntry } from './paidRegistration'
import { useMember } from './useMember'

vi.mock('@/components/layout/popup')

beforeEach(() => void vi.mocked(ask).mockReset())
afterEach(() => usePaymentService().getStore()?.rest())

/** Signs in a member who has bought this product in the phone's store, but not for one of their teams. */
async function start(user: string, product: string, scene = 'trading') {
  const store = { sold: [unrecordedPurchase(product)] }
  installPhone('google', { store, storage: { config: { 'notification.enabled': false } } })
  await playAs(user, '', scene)
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
}

it.each([
  ['can set up the team that they have paid for', 'three', 'r100070', 'trading', 'R100070'],
  ['with four teams can’t add another', 'basic', 'r100070', 'trading', undefined],
  ['can’t add a team after the season', 'three', 'r100070', 'off-season', undefined],
  ['can’t add a team in a state without sales', 'blocked', 'r100070', 'trading', undefined],
])('a member %s', async (_, user, product, scene, sku) => {
  await start(user, product, scene)
  const { screen: frame } = await openScreen('/member/teams', useMember)
  expect((await findPaidEntry(frame))?.id).toBe(sku)
  // The app asks only once every two hours, unless the member refreshes the screen.
  expect(await findPaidEntry(frame)).toBeUndefined()
  expect((await findPaidEntry(frame, true))?.id).toBe(sku)
})

it('"Add Team" appears as soon as the phone’s store has started', async () => {
  installPhone('google')
  await playAs('three', '', 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  const { screen: frame } = await openScreen('/member/teams', useMember)
  expect(frame.canAddTeam.value).toBe(false)
  await usePaymentService().init()
  expect(frame.canAddTeam.value).toBe(true)
})

it.each([
  ['add', '/member/reg/newteam'],
  ['later', '/member/teams'],
])('My Teams ask about a paid team, and after "%s" show %s', async (answer, address) => {
  await start('rich', 'r100070')
  vi.mocked(ask).mockResolvedValue(answer)
  const { router } = await openScreen('/member/teams', MyTeamsCtrl)
  await vi.waitUntil(() => vi.mocked(ask).mock.calls.length)
  await new Promise(setImmediate)
  expect(router.currentRoute.value.path).toBe(address)
})

it('My Teams ask about a paid team again when the member refreshes them', async () => {
  await start('rich', 'r100070')
  vi.mocked(ask).mockResolvedValue('later')
  const { screen } = await openScreen('/member/teams', MyTeamsCtrl)
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())
  await screen.doRefresh()
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
})
