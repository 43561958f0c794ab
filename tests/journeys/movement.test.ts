import type { Page } from '@playwright/test'
import { expect, shown, test } from './app'

// Turn on animations, which the other tests turn off.
test.use({ reducedMotion: 'no-preference' })

const title = (page: Page) => shown(page).locator('ion-title')

for (const phone of ['iphone', 'google']) {
  test(`a member goes back and forward between two screens on ${phone}`, async ({ page, open }) => {
    await open('/auth/login', phone)
    for (const _ of ['once', 'again']) {
      await page.getByText('Forgot your password?').tap()
      await expect(title(page)).toHaveText('Forgot Password')
      await page.goBack()
      await expect(title(page)).toHaveText('Sign In')
    }
    await page.goForward()
    await expect(title(page)).toHaveText('Forgot Password')
  })
}

test('ten very quick steps end on the right screen', async ({ page, signIn }) => {
  await signIn('rowan')
  const steps = ['/member/contact', '/member/team/1501/roster', 'back', '/member/privacy', 'back', 'back']
  for (const step of [...steps, '/member/privacy', '/member/teams', 'back', '/member/contact']) {
    await page.evaluate((step) => (step === 'back' ? history.back() : (location.hash = step)), step)
    await page.waitForTimeout(60)
  }
  // All screens but the last one must be gone from the page.
  await expect(page.locator('.view-area .ion-page:not(:has(.ion-page))')).toHaveCount(1)
  await expect(title(page)).toHaveText('Contact Us')
})

test('two quick taps on the back arrow go back one screen', async ({ page, signIn }) => {
  await signIn('rowan')
  await page.evaluate(() => (location.hash = '/member/players/all'))
  await shown(page).getByText('Marsh, Alden').tap()
  await expect(title(page)).toHaveText('Alden Marsh')
  await shown(page)
    .getByRole('button', { name: 'Back' })
    .evaluate((button: HTMLElement) => {
      button.click()
      setTimeout(() => button.click(), 100)
    })
  await page.waitForTimeout(600)
  await expect(page).toHaveURL(/players\/all$/)
})

test('a tablet that is turned while the side menu opens still reacts to taps', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 834, height: 1194 })
  await signIn('rowan')
  await shown(page).getByRole('button', { name: 'Menu' }).tap()
  await page.setViewportSize({ width: 1194, height: 834 })
  await shown(page).getByText('Fairway Foxes').tap()
  await expect(page).toHaveURL(/team\/1501/)
})
