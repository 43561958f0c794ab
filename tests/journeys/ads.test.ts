/*
 * Follows a banner on a scripted phone from its arrival to its removal. What survives a page load
 * is a localStorage key under 'qor/ads/', so both tests wait for that key before they reload. The
 * game service's request log then shows what the app has reported.
 */
import { expect, shown, signInOn, test } from './app'

test('a banner doesn’t move the content, and disappears when the member reports it', async ({
  page,
  open,
  game,
}) => {
  await open('/auth/login', 'iphone')
  // The `signIn` fixture would open the login page without a phone, so only its second half is
  // used here.
  await signInOn(page, 'rowan')
  const ad = shown(page).getByLabel('Advertisement')
  const news = shown(page).getByRole('heading', { name: 'Latest News' })
  // The first banner arrives after the screen has appeared. The app keeps it until the screen opens again, so that
  // nothing moves.
  const isRemembered = () => Object.keys(localStorage).some((key) => key.startsWith('qor/ads/'))
  await expect.poll(() => page.evaluate(isRemembered)).toBe(true)
  await expect(ad).toHaveCount(0)
  expect(await game.requests('/measurement')).toHaveLength(0)

  await page.reload()
  await expect(news).toBeVisible()
  // Measured before the wait for the banner, because a position taken afterwards couldn't reveal a
  // shift.
  const before = await news.boundingBox()
  await expect(ad).toBeVisible()
  expect(await news.boundingBox()).toEqual(before)
  await expect.poll(() => game.requests('/measurement')).toHaveLength(1)

  await ad.getByRole('button', { name: 'Hide this ad' }).click()
  await page.getByRole('button', { name: 'Ad is Inappropriate' }).click()
  await page.getByLabel('Why is this ad inappropriate?').fill('It is rude')
  await page.getByRole('button', { name: 'Report', exact: true }).click()
  await expect(ad).toHaveCount(0)
  await expect.poll(() => game.requests('/contactus.cgi')).toHaveLength(1)
  const [report] = await game.requests('/contactus.cgi')
  expect(Object.fromEntries(report!.params)).toMatchObject({
    qormember: '900123',
    message: expect.stringContaining('It is rude'),
  })
})

test('a place that gets no banner is closed when the app starts again', async ({ page, open, game }) => {
  await open('/auth/login', 'iphone')
  await signInOn(page, 'rowan')
  const place = () => page.evaluate(() => Object.keys(localStorage).some((key) => key.startsWith('qor/ads/')))
  await expect.poll(place).toBe(true)
  await game.control('scene', { ads: 'empty' })
  await page.reload()
  // The remembered key still opens the place on this load. The key goes once no banner comes, so
  // the place is absent one reload later.
  await expect(shown(page).locator('.ad-open')).toBeVisible()
  await expect.poll(place).toBe(false)
  await page.reload()
  await expect(shown(page).getByRole('heading', { name: 'Latest News' })).toBeVisible()
  await expect(shown(page).locator('.ad-open')).toHaveCount(0)
})
