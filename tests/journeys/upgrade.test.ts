import { expect, shown, test } from './app'

test('a member upgrades a Starter team, pays once and sees live scores at once', async ({
  page,
  game,
  open,
  signIn,
}) => {
  await signIn('basic')
  await open('/member/upgrade/1602', 'google')
  await shown(page)
    .getByRole('radio', { name: /^Upgrade to Live Stats/ })
    .tap()
  // Tap "Purchase" twice. The member must be charged only once.
  await shown(page).getByRole('button', { name: 'Purchase' }).dblclick()
  await expect(page).toHaveURL(/\/1602\/boxscore$/)
  await expect(shown(page).getByText('Saved. Confirmation #')).toBeVisible()
  await expect(shown(page).getByText('In progress')).toBeVisible()
  expect(await game.requests('/upgrade/confirm')).toHaveLength(1)
})
