import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { bucksPacks } from '@/components/payment/offers/offersFor'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone, type PhoneKind } from '../../../../local/phone'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { PurchaseTradeCtrl } from './PurchaseTradeCtrl'

vi.mock('@/components/layout/popup')

let phone: ReturnType<typeof installPhone>

beforeEach(() => void vi.mocked(ask).mockResolvedValue('cancel'))
afterEach(() => usePaymentService().getStore()?.rest())

/** Opens the screen "Add Trades" while this team is selected. */
async function open(user: string, team: string, kind: PhoneKind, store = {}) {
  phone = installPhone(kind, { store })
  await playAs(user, team, 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  const { screen } = await openScreen('/member/purchase', PurchaseTradeCtrl)
  await vi.waitUntil(() => screen.offers.value)
  return screen
}

const member = () => useLoginService().getMember()!

it('sells trades once for each tap, also while a Basic team is selected that can’t use them', async () => {
  const screen = await open('three', '1540', 'google')
  await screen.choose(screen.offers.value!.packs[0]!)
  await screen.pay('Google')
  expect([member().trades, screen.choice.value.trades]).toEqual([11, undefined])
})

it('sells as many single trades as the member has chosen', async () => {
  const screen = await open('rich', '1519', 'iphone')
  const before = member().trades
  await screen.choose(screen.offers.value!.single!, 5)
  if (screen.offers.value!.isCart) await screen.pay(screen.ways.value[0])
  expect(member().trades - before).toBe(5)
})

it('doesn’t keep trades chosen that are approved late, or the next order would buy them again', async () => {
  const screen = await open('rich', '1519', 'iphone', { next: ['waiting'] })
  await screen.choose(screen.offers.value!.packs[0]!)
  await screen.pay(screen.ways.value[0])
  expect(screen.choice.value.trades?.sku).toBe('T0010')
  phone.store.approve()
  await vi.waitFor(() => expect(screen.choice.value.trades).toBeUndefined())
})

it('asks before a single tap spends Fantasy Bucks', async () => {
  const screen = await open('exact', '1518', 'google', { lacks: ['T0001'] })
  await screen.choose(bucksPacks[0]!)
  expect(member()).toMatchObject({ trades: 2, fantasybucks: 3200 })
  vi.mocked(ask).mockResolvedValue('ok')
  await screen.choose(bucksPacks[0]!)
  expect(member()).toMatchObject({ trades: 12, fantasybucks: 0 })
})
