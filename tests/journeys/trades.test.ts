import { expect, shown, test } from './app'

test('an injured golfer is replaced in four taps, and trades are never lost by a slip', async ({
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

  // A slip asks first, and declining keeps everything.
  await shown(page).getByRole('button', { name: 'Back' }).tap()
  await page.locator('ion-alert').getByRole('button', { name: 'Cancel' }).tap()
  await expect(shown(page).getByText('Padgrove, Enzo')).toBeVisible()

  await shown(page).getByRole('button', { name: 'Next' }).tap()
  await shown(page).getByRole('button', { name: 'Make Trades' }).tap()
  await expect(shown(page).getByText('Saved. Confirmation #')).toBeVisible()
  expect(await game.requests('/scripts/finished.cgi')).toHaveLength(1)

  await page.reload()
  await expect(shown(page).getByText('Padgrove, Enzo')).toBeVisible()
})
