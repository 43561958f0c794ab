/*
 * Opens the settings page and reads its text, to check the account and above all the number of
 * prepaid trades. That number adds up what the member's record holds and what a store has sold
 * without the game knowing yet. The tests place such a purchase in the order book or in the store
 * itself, then compare the sum.
 */
import { expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone, type PhoneKind } from '../../../local/phone'
import { openPage } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { unrecordedPurchase } from '../../../tests/unrecordedPurchase'
import SettingsPage from './index.vue'

vi.mock('@/components/layout/popup')

// Each row gives the user, the device, whether it is online, and the text expected between two
// headings. Offline, the same member sees an ID in place of the e-mail address, and no hint to add
// trades.
it.each<[string, PhoneKind | 'browser', boolean, string]>([
  [
    'rich',
    'google',
    true,
    'Richard Hale rich@example.com Prepaid Trades (Tap to add trades) 20 QOR Fantasy Buck$ 6,500',
  ],
  ['rich', 'google', false, 'Richard Hale ID 900456 Prepaid Trades 20 QOR Fantasy Buck$ 6,500'],
  // People who review the app for an app store see no offers, unless that store sells in the app.
  ['reviewer', 'browser', true, 'Remy Vennor reviewer@example.com Prepaid Trades 0'],
  [
    'reviewer',
    'google',
    true,
    'Remy Vennor reviewer@example.com Prepaid Trades (Tap to add trades) 0 QOR Fantasy Buck$ 0',
  ],
])('the settings of %s in %s, online: %s, show "%s"', async (user, kind, isOnline, text) => {
  const phone = kind === 'browser' ? undefined : installPhone(kind)
  const team = { rich: '1519', reviewer: '1530' }[user]!
  await playAs(user, team, 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  // The connection is cut only after payments have started, so that the missing hint is due to
  // being offline and not to a store that never opened.
  phone?.online(isOnline)
  const page = await openPage('/member/settings', SettingsPage)
  await vi.waitFor(() => expect(page.read()).toContain(`Account ${text} My Teams`))
})

// The member's record has 20 trades, and the order book gets 10 more. On the plain settings page
// that makes 20 + 10 = 30. With a confirmation number the order is left out, and 20 remain.
it.each([
  ['counts trades that the store has sold but the game doesn’t know yet', '', 30, ''],
  [
    'counts them once after the purchase, and confirms it',
    '7012345',
    20,
    'Trades added. Confirmation #7012345',
  ],
])('%s', async (_, confirmation, trades, notice) => {
  installPhone('google')
  await playAs('rich', '1519', 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  const product = { id: 'T0010', name: '10 trades', price: 24.99, quantity: 1, productId: 't0010' }
  useOrderBook().add({ ...product, source: 'Google', transaction: 'GPA.1', receipt: '' })
  const address = confirmation ? `/member/purchase/confirm/${confirmation}` : '/member/settings'
  const page = await openPage(address, SettingsPage, { confirmation })
  await vi.waitFor(() => expect(page.read()).toContain(notice))
  expect(page.read()).toMatch(new RegExp(`Prepaid Trades .*${trades} QOR`))
})

it('counts trades that were bought on another phone after a refresh', async () => {
  const phone = installPhone('google')
  await playAs('rich', '1519', 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  const page = await openPage('/member/settings', SettingsPage)
  await vi.waitFor(() => expect(page.read()).toMatch(/Prepaid Trades .*20 QOR/))
  // Added to the store after the page has shown 20, so the refresh has to find it: 20 + 10 = 30.
  phone.state.store.sold.push(unrecordedPurchase('t0010'))
  await page.tap('Refresh')
  await vi.waitFor(() => expect(page.read()).toMatch(/Prepaid Trades .*30 QOR/))
})
