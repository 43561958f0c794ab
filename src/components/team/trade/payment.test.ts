/*
 * Opens the payment page with two pending trades and checks the text that the member reads and
 * whether the button for making the trades is enabled. Each case combines a phone, with or without
 * a reachable store, with a member and a team. The phone is installed before sign-in, and the
 * trades are made before the page opens, since the page offers payment for what is pending then.
 */
import { expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone, type PhoneKind } from '../../../../local/phone'
import { openPage } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import Payment from './payment.vue'
import { useTradeService } from './TradeService'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

const missing = '(Not enough trades available)'
const none = 'Use Free Trade Certificate (0) (No certificates remaining)'

it.each([
  [
    'a Basic team, which can’t use certificates',
    ['google', 'three', '1540'],
    `Joins, Jan $8.0 Use prepaid trades (1) ${missing} Add trades Make Trades`,
    false,
  ],
  [
    'a member with enough Fantasy Bucks for the smallest pack, where nothing is sold for money',
    ['iphone without store', 'exact', '1518'],
    'Use prepaid trades (2) Use Free Trade Certificate (2) Add trades Make Trades',
    true,
  ],
  [
    'a member with too few Fantasy Bucks on such an iPhone',
    ['iphone without store', 'poor', '1517'],
    `Use prepaid trades (0) ${missing} ${none} Make Trades`,
    false,
  ],
  [
    'a member with too few on an Android phone',
    ['google without store', 'poor', '1517'],
    /Use prepaid trades.+ Purchase additional trades online/,
    false,
  ],
] as const)(
  '%s sees exactly how they can pay for two trades',
  async (_, [kind, user, teamId], text, canPay) => {
    // "iphone without store" gives the model "iphone" and a second part, while plain "google"
    // leaves that part undefined, so its store stays reachable.
    const [model, lacksStore] = kind.split(' without ')
    const phone = installPhone(model as PhoneKind)
    if (lacksStore) phone.store.reachable(false)
    await playAs(user, teamId, 'trading')
    await vi.waitUntil(() => useSettingsService().started)
    // A failure to start the payment service is ignored, so that the page can still be checked on
    // a phone whose store can't be reached.
    await usePaymentService()
      .init()
      .catch(() => {})
    const trades = useTradeService()
    await trades.getRoster()
    // A Basic team may have a certificate left from a former package.
    if (teamId === '1540') useLoginService().getSelectedTeam()!.tradecerts = 1
    trades.trade('B1', { id: 1, name: 'Comes, Carl', salary: 9 })
    trades.trade('B2', { id: 2, name: 'Joins, Jan', salary: 8 })
    const { read, find } = await openPage(`/member/trades/${teamId}/payment`, Payment, { teamId })
    await vi.waitFor(() => expect(read()).toMatch(text))
    // One prepaid trade isn't enough for these two, so the button must be disabled in the first
    // case.
    expect(find('Make Trades')!.disabled).toBe(!canPay)
  },
)
