import { expect, shown, test } from './app'

test('a visitor is welcomed, signs in and stays signed in', async ({ page, open, signIn }) => {
  await open()
  await expect(page.getByRole('link', { name: 'Sign In' })).toBeVisible()
  await signIn('rowan')
  await expect(shown(page).getByText('Fairway Foxes')).toBeVisible()
  await open()
  await expect(page).toHaveURL(/#\/member\/teams$/)
})
