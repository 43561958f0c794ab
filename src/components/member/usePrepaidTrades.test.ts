/*
 * Opens the settings page for members with different balances and teams, and compares the text
 * after "Prepaid Trades". The tap hint is expected only where more trades can be had, either from
 * the store or for Fantasy Bucks. Payment is started before the page opens, because sells() merely
 * repeats its last answer until then.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import SettingsPage from '@/components/settings/index.vue'
import { installPhone } from '../../../local/phone'
import { openPage } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { unrecordedPurchase } from '../../../tests/unrecordedPurchase'

vi.mock('@/components/layout/popup')

afterEach(() => usePaymentService().getStore()?.rest())

const noSales = { sells: false }

// Columns: the case, the user, the team selected at first, the store's options and the expected
// text. The first two rows differ only in the unrecorded purchase, which raises 20 to 21.
it.each([
  ['can buy more', 'rich', '1519', {}, '(Tap to add trades) 20'],
  [
    'has bought one that the game hasn’t recorded yet',
    'rich',
    '1519',
    { sold: [unrecordedPurchase('t0001')] },
    '(Tap to add trades) 21',
  ],
  [
    'can buy more only for Fantasy Bucks, and has just enough',
    'exact',
    '1518',
    noSales,
    '(Tap to add trades) 2',
  ],
  ['can buy more only for Fantasy Bucks, and has too few', 'poor', '1517', noSales, '0'],
  ['has a Basic team first, and others that can use them', 'three', '1540', {}, '(Tap to add trades) 1'],
  ['has only teams that can’t use any', 'blocked', '1527', {}, '0'],
])('the settings count the prepaid trades of a member who %s', async (_, user, team, store, text) => {
  installPhone('google', { store, storage: { config: { 'notification.enabled': false } } })
  await playAs(user, team, 'trading')
  const { teams } = useLoginService().getMember()!
  teams!.sort((one) => (one.code === 'B' ? -1 : 0))
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService()
    .init()
    .catch(() => {})
  const { read } = await openPage('/member/settings', SettingsPage)
  // Lets queued work run first. waitFor stops at the first match, and isOnSale starts as false, so
  // a row expecting "0" could otherwise match before the answer is in.
  await new Promise(setImmediate)
  await vi.waitFor(() => expect(read()).toContain(`Prepaid Trades ${text} QOR`))
})
