import type { Page } from '@playwright/test'
import { expect, shown, test } from './app'

/** Opens the form behind a line of the account page, and waits until its first field has the focus. */
async function edit(page: Page, line: string) {
  await shown(page).getByRole('button', { name: line }).tap()
  await expect(page.locator('ion-modal input').first()).toBeFocused()
}

const field = (page: Page, name: string) => page.locator('ion-modal').getByLabel(name, { exact: true })
const button = (page: Page, name: string) =>
  page.locator('ion-modal').getByRole('button', { name, exact: true })
const online = (page: Page, on: boolean) => page.evaluate(`window.phone.online(${on})`)

test('a member changes name and e-mail address, even if the connection is lost meanwhile', async ({
  page,
  game,
  open,
  signIn,
}) => {
  await signIn('rowan')
  await open('/member/account', 'google')
  await edit(page, 'Rowan Pike')
  await field(page, 'Full Name').fill('Rowan Ash Pike')
  await button(page, 'Save').tap()
  await expect(shown(page).getByText('Rowan Ash Pike')).toBeVisible()

  // Open and close another form. The new name must stay.
  await edit(page, 'Delete Account')
  await button(page, 'Cancel').tap()
  await expect(page.locator('ion-modal')).toBeHidden()

  await edit(page, 'rowan@example.com')
  await field(page, 'Email').fill('ash@example.com')
  await field(page, 'Current Password').fill('birdie18')
  await online(page, false)
  await button(page, 'Save').tap()
  await expect(page.locator('ion-modal ion-spinner')).toBeVisible()
  // The server will carry out the next change, but its reply will get lost.
  const answer = { path: '/scripts/myaccount.cgi', method: 'POST', times: 1 }
  await game.control('fault', { ...answer, kind: 'status', value: 502, beside: true })
  await online(page, true)
  await expect(shown(page).getByText('ash@example.com')).toBeVisible()
  await expect(shown(page).getByText('Cannot save changes.')).toBeVisible()

  // Once online again, the app repeats the request with the same transaction number, so the server counts it only
  // once.
  await online(page, false)
  await online(page, true)
  await expect(shown(page).getByText('Cannot save changes.')).toBeHidden()
  await expect.poll(() => game.requests('/javascript/transaction.cgi')).toHaveLength(1)
})

test('a wrong password is marked with the reason, not as missing', async ({ page, open, signIn }) => {
  await signIn('rowan')
  await open('/member/account')
  await edit(page, 'rowan@example.com')
  await field(page, 'Email').fill('ash@example.com')
  await field(page, 'Current Password').fill('bogey99')
  await button(page, 'Save').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).tap()
  await expect(field(page, 'Current Password')).toHaveAccessibleDescription(/password/i)
})

test('a member buys trades for Fantasy Bucks, and finds them in the settings and in the history', async ({
  page,
  game,
  signIn,
}) => {
  await game.control('scene', { scene: 'trading' })
  await signIn('rich')
  await page.evaluate(() => (location.hash = '#/member/fantasybucks/history'))
  await expect(shown(page).getByRole('listitem').first()).toContainText('Weekly prize')

  await page.evaluate(() => (location.hash = '#/member/settings'))
  await shown(page)
    .getByRole('link', { name: /^Prepaid Trades.* 20$/ })
    .tap()
  await shown(page).getByText('10 trades for 3,200 FB$').tap()
  await shown(page).getByRole('button', { name: 'Buy Trades' }).tap()
  await expect(shown(page).getByText('Trades added. Confirmation #')).toBeVisible()
  await shown(page)
    .getByRole('link', { name: /^Prepaid Trades.* 30$/ })
    .tap()
  // Nothing stays chosen, so that no tap buys the same trades again.
  await expect(shown(page).getByRole('button', { name: 'Buy Trades' })).toBeDisabled()
  await page.goBack()
  await page.reload()
  await expect(shown(page).getByRole('link', { name: /^Prepaid Trades.* 30$/ })).toBeVisible()
  await expect(shown(page).getByText('Trades added.')).toBeHidden()

  await shown(page).getByRole('link', { name: 'QOR Fantasy Buck$ 3,300' }).tap()
  await shown(page).getByText('Your balance').tap()
  const rows = shown(page).getByRole('listitem')
  await expect(rows.first()).toContainText('−3,200')
  // Scroll to the end of each page that appears.
  await expect(async () => {
    await rows.last().scrollIntoViewIfNeeded()
    await expect(rows).toHaveCount(45, { timeout: 1000 })
  }).toPass()
})
