/*
 * Drives the account page through one address change made with the change service and reads the
 * page's text before and after. The same row is checked twice: first with the new address alone,
 * then with the note that appears once the settings go offline.
 */
import { expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { openPage } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { useAccountChangeService } from './AccountChangeService'
import AccountPage from './index.vue'

it('the account shows changes at once, and says which ones aren’t saved', async () => {
  await playAs('rowan', '1501')
  const page = await openPage('/member/account', AccountPage)
  // The lookahead ends the match before " Change Password" and leaves that text out. Without a
  // match the result is undefined, so `waitFor` keeps trying.
  const lines = () => /Rowan.*(?= Change Password)/.exec(page.read())?.[0]
  expect(lines()).toBe(
    'Rowan Pike ID 900123 12 Heron Lane Marrowby, TX 75001 (555) 010-0123 rowan@example.com',
  )
  const address = {
    address: '1 New Road',
    city: 'Ashburrow',
    state: 'NY',
    postalcode: '10101',
    country: 'US',
  }
  useAccountChangeService().save('address', address)
  const changed = 'Rowan Pike ID 900123 1 New Road Ashburrow, NY 10101 (555) 010-0123 rowan@example.com'
  await vi.waitFor(() => expect(lines()).toBe(changed))
  useSettingsService().setOnline(false)
  await vi.waitFor(() =>
    expect(lines()).toBe(changed.replace('10101', '10101 Not saved yet. Check connection.')),
  )
})
