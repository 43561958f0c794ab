import { expect, shown, signInOn, test } from './app'

test('a banner that a member reports is gone', async ({ page, open, game }) => {
  await open('/auth/login', 'iphone')
  await signInOn(page, 'rowan')
  const ad = shown(page).getByLabel('Advertisement')
  await ad.getByRole('button', { name: 'Hide this ad' }).click()
  await page.getByRole('button', { name: 'Ad is Inappropriate' }).click()
  await page.getByLabel('Why is this ad inappropriate?').fill('It is rude')
  await page.getByRole('button', { name: 'Report', exact: true }).click()
  await expect(ad).toHaveCount(0)
  const [report] = await game.requests('/contactus.cgi')
  expect(Object.fromEntries(report!.params)).toMatchObject({
    qormember: '900123',
    message: expect.stringContaining('It is rude'),
  })
})
