import { expect, shown, test } from './app'

test('a visitor swipes through the pages about the game, and Back returns through them', async ({
  page,
  open,
  signIn,
}) => {
  await signIn('rowan')
  await open('/member/about', 'google')
  const title = shown(page).locator('ion-title')
  await expect(title).toHaveText('How to Play')

  await shown(page)
    .locator('.swipe-cards')
    .evaluate((strip) => strip.scrollBy({ left: strip.clientWidth }))
  await expect(title).toHaveText('Score Big')
  await shown(page).getByRole('link', { name: 'Prizes', exact: true }).tap()
  const prizes = page.locator('.swipe-card:not([inert])', { hasText: 'Playoffs, all leagues' })
  await expect(prizes).toBeInViewport({ ratio: 0.99 })

  // Open another screen and come back. The card with the prizes must still be visible.
  await shown(page).locator('section:not([inert])').getByRole('link', { name: '5,000 FB$' }).first().tap()
  await expect(title).toHaveText('QOR Fantasy Buck$')
  await shown(page).getByRole('button', { name: 'Back' }).tap()
  await expect(prizes).toBeInViewport({ ratio: 0.99 })

  await shown(page).getByRole('button', { name: 'Back' }).tap()
  await expect(title).toHaveText('Score Big')
  await page.evaluate(() => (window as unknown as { phone: { back(): void } }).phone.back())
  await expect(title).toHaveText('How to Play')
  await expect(shown(page).getByRole('button', { name: 'Back' })).toHaveCount(0)

  // After two quick taps on different tabs, the second one counts, even if the first card is still moving.
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  const tab = (name: string) => shown(page).locator('.page-tabs').getByRole('link', { name, exact: true })
  await tab('Prizes').tap()
  await expect(prizes).toBeInViewport({ ratio: 0.99 })
  await page.evaluate(() => {
    const tap = (name: string) =>
      [...document.querySelectorAll<HTMLElement>('.page-tabs a')]
        .find(({ textContent }) => textContent!.trim() === name)!
        .click()
    tap('Rules')
    setTimeout(tap, 20, 'Prizes')
  })
  await page.waitForTimeout(1000)
  await expect(prizes).toBeInViewport({ ratio: 0.99 })
})

test('people who review the app for an app store see no prizes', async ({ page, open, signIn }) => {
  await signIn('reviewer')
  const prize = shown(page).getByText('League Championship')
  const bonus = shown(page).getByText('Performance bonus')
  for (const [phone, isShown] of [
    ['iphone', true],
    ['google', false],
  ] as const) {
    await open('/member/game/prizes', phone)
    await expect(bonus).toBeVisible()
    await expect(prize).toBeVisible({ visible: isShown })
  }
})

test('a member can write to customer service from the privacy policy', async ({ page, open }) => {
  await open('/auth/reg/privacy')
  await shown(page).getByRole('link', { name: 'help@qorvanta.example' }).tap()
  await expect(page.getByLabel('Full Name')).toBeVisible()
  await page.getByRole('button', { name: 'Close' }).tap()
  await expect(shown(page).getByText('Last revised')).toBeVisible()
  await shown(page).getByText('Open-source licenses').tap()
  await expect(shown(page).getByText('@ionic/core')).toBeVisible()
  await shown(page).getByRole('button', { name: 'Back' }).tap()
  await expect(page).toHaveURL(/#\/auth\/reg$/)
})
