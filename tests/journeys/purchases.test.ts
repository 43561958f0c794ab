import { expect, shown, test } from './app'

test('a purchase isn’t lost or charged twice if the app crashes after the store has charged', async ({
  page,
  game,
  open,
  signIn,
}) => {
  await signIn('rich')
  await open('/member/purchase', 'google')
  await shown(page).getByText('10 trades for $24.99').tap()
  await page.evaluate("phone.lose('billing.buy')")
  await shown(page).getByRole('button', { name: 'Buy Trades' }).tap()
  const books = () => page.evaluate<string[]>('phone.state.store.sold.map(({ state }) => state)')
  await expect.poll(books).toEqual(['paid'])

  await open('/member/settings', 'google')
  await page.reload()
  await page.waitForFunction(() => window.phone)
  await expect.poll(books).toEqual(['finished'])
  await expect(shown(page).getByRole('link', { name: /Prepaid Trades/ })).toContainText('30')
  expect(await game.requests('/upgrade/confirm')).toHaveLength(1)
})
