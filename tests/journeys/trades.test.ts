import type { Page } from '@playwright/test'
import { expect, shown, test } from './app'

/** Replaces a golfer in the lineup, and opens the screen on which the member pays for this trade. */
async function pickOne(page: Page) {
  await shown(page).getByText('Fairway Foxes').tap()
  await shown(page).getByRole('link', { name: "Replace O'Dwennin, Pascal" }).tap()
  await shown(page).getByRole('button', { name: 'Pick Padgrove, Enzo' }).tap()
  await shown(page).getByRole('button', { name: 'Next' }).tap()
  await expect(shown(page).getByText('1 roster trade pending.')).toBeVisible()
}

test('a member replaces an injured golfer in four taps, and never loses trades by mistake', async ({
  page,
  game,
  signIn,
}) => {
  await game.control('scene', { scene: 'free-trading' })
  await signIn('rowan')
  await shown(page).getByText('Fairway Foxes').tap()

  await shown(page).getByRole('link', { name: "Replace O'Dwennin, Pascal" }).tap()
  await shown(page).getByRole('button', { name: 'Pick Padgrove, Enzo' }).tap()
  await expect(page).toHaveURL(/\/member\/trades\/1501$/)
  await expect(shown(page).getByText('Total: $98.5')).toBeVisible()

  // Tap Back by mistake. The app asks; after "Cancel", the new golfer must still be in the lineup.
  await shown(page).getByRole('button', { name: 'Back' }).tap()
  await page.locator('ion-alert').getByRole('button', { name: 'Cancel' }).tap()
  await expect(shown(page).getByText('Padgrove, Enzo')).toBeVisible()
  await shown(page).getByRole('button', { name: 'Menu' }).tap()
  await page.getByRole('button', { name: 'Sign Out' }).tap()
  await expect(page.locator('ion-alert')).toContainText('and cancel your 1 pending trade?')
  await page.locator('ion-alert').getByRole('button', { name: 'Cancel' }).tap()

  await shown(page).getByRole('button', { name: 'Next' }).tap()
  await shown(page).getByRole('button', { name: 'Make Trades' }).tap()
  await expect(shown(page).getByText('Saved. Confirmation #')).toBeVisible()
  expect(await game.requests('/scripts/finished.cgi')).toHaveLength(1)

  await page.reload()
  await expect(shown(page).getByText('Padgrove, Enzo')).toBeVisible()
})

test('free trades cost nothing, also for a member without prepaid trades', async ({ page, game, signIn }) => {
  await game.control('scene', { scene: 'free-trading' })
  await game.control('member', { id: 5001, set: { trades: 0 } })
  await game.control('team', { id: '1501', set: { certificates: 0 } })
  await signIn('rowan')
  await pickOne(page)
  await shown(page).getByRole('button', { name: 'Make Trades' }).tap()
  await expect(shown(page).getByText('Saved. Confirmation #')).toBeVisible()
})

test('nothing is charged for replacing a golfer who was already replaced on another device', async ({
  page,
  game,
  signIn,
}) => {
  await game.control('scene', { scene: 'trading' })
  await signIn('rowan')
  await pickOne(page)
  const lineup = ['33010', '33017', '33059', '33041', '33066', '33102']
  await game.control('team', { id: '1501', set: { lineup } })
  await shown(page).getByRole('button', { name: 'Make Trades' }).tap()
  await expect(page.locator('ion-alert')).toContainText('"Pascal O\'Dwennin" has already been replaced')
  await page.locator('ion-alert').getByRole('button', { name: 'OK' }).tap()
  await expect(page).toHaveURL(/\/member\/team\/1501\/roster$/)
  await expect(shown(page).getByText('Cloverett, Bram')).toBeVisible()
  expect(await game.requests('/scripts/addsaleTrade.cgi')).toEqual([])
})

test('a member can buy exactly as many single trades as are pending', async ({ page, game, signIn }) => {
  await game.control('scene', { scene: 'trading' })
  await game.control('member', { id: 5001, set: { trades: 0 } })
  await game.control('team', { id: '1501', set: { certificates: 0 } })
  await signIn('rowan')
  await pickOne(page)
  await shown(page).getByRole('radio', { name: 'Add trades' }).tap()
  await page.getByRole('radio', { name: /^Individual trades/ }).tap()
  await page.getByLabel('Number of trades').fill('1')
  await page.getByRole('button', { name: 'Save', exact: true }).tap()
  await shown(page).getByRole('button', { name: 'Buy Trades' }).tap()
  await expect(page.getByLabel('Card Number')).toBeVisible()
})

test('a trade belongs to the right team even after a visit to the settings', async ({
  page,
  game,
  signIn,
}) => {
  await game.control('scene', { scene: 'trading' })
  await signIn('three')
  const open = (address: string) => page.evaluate((to) => void (location.hash = to), address)
  // The screen "Settings" selects a team that can buy trades, and stays in memory. The next trade must still be for
  // the right team.
  await open('/member/settings')
  await expect(shown(page).getByText('Prepaid Trades')).toBeVisible()
  await open('/member/team/1540/roster/players/B3/33057/news')
  await shown(page).getByRole('button', { name: 'Pick Enzo Padgrove' }).tap()
  await shown(page).getByRole('button', { name: 'Next' }).tap()
  await shown(page).getByRole('button', { name: 'Make Trades' }).tap()
  await expect(shown(page).getByText('Saved. Confirmation #')).toBeVisible()
  await expect(shown(page).getByText('Padgrove, Enzo')).toBeVisible()
})

test('a list of golfers that failed to load appears after a pull to refresh', async ({
  page,
  game,
  signIn,
  open,
}) => {
  await game.control('scene', { scene: 'trading' })
  await signIn('rowan')
  const lineup = '/golf/razevivez/team/1501/mock'
  await game.control('fault', { path: lineup, kind: 'error', value: 'Busy.', times: 1 })
  await open('/member/trades/1501/players/B3')
  await expect(shown(page).getByText('Lintonby, Cole')).toBeVisible()
  const pick = shown(page).getByRole('button', { name: /^Pick / })
  await expect(pick).toHaveCount(0)
  await shown(page).getByRole('button', { name: 'Refresh' }).press('Enter')
  await expect(pick.first()).toBeVisible()
})
