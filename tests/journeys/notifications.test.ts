import { expect, shown, signInOn, test } from './app'

test('a member allows notifications, and a tap on one opens its screen', async ({ page, game, open }) => {
  await page.addInitScript(() => (sessionStorage.phone ??= '{}'))
  await open('/auth/login', 'google')
  await signInOn(page, 'rowan')
  await page.getByRole('button', { name: 'Enable' }).tap()
  await expect(page.getByRole('link', { name: 'Notifications' })).toBeVisible()
  await expect.poll(() => page.evaluate('phone.state.push.permission')).toBe('granted')

  // The phone gets this message while the app is closed. The member then taps it.
  const payload = { message: 'Hello', action: '/member/team/1501/messages' }
  await game.control('push', { to: 'T1', payload })
  await page.evaluate((message) => (window.phone!.state.openedBy = message), payload)
  await page.goto(`${game.url}/manifest.webmanifest`)
  await open('/', 'google')
  await expect(page).toHaveURL(/team\/1501\/messages$/)
  await expect(shown(page).getByText('Hello').first()).toBeVisible()

  // The app has loaded the news a moment ago, so its copy is still fresh.
  await open('/member/news/players', 'google')
  await expect(shown(page).getByText('Marsh switches driver')).toBeVisible()
  const news = {
    kind: 'golfer-news',
    golfer: '33010',
    headline: 'Marsh breaks a club',
    content: 'On Sunday.',
  }
  await game.control('publish', news)
  await page.evaluate(() =>
    window.phone!.push({ message: 'News', action: '/member/news/players' }, { opened: true }),
  )
  await expect(shown(page).getByText('Marsh breaks a club')).toBeVisible()

  // The phone has lost the member's record, but not their sign-in. A bookmark still leads to its screen.
  await page.goto(`${game.url}/manifest.webmanifest`)
  await page.evaluate(() => localStorage.removeItem('qor/member/auth'))
  await open('/member/settings/notifications', 'google')
  const all = page.getByRole('switch', { name: 'Enable notifications' })
  await expect(all).toBeChecked()
  // The icon shows the choice that the app keeps.
  const keepsAlerts = page.locator('.alarm.is-on')
  await expect(keepsAlerts).toBeVisible()
  await page.getByRole('switch', { name: 'Roster issues & injuries' }).tap()
  await expect(keepsAlerts).toBeHidden()
  await all.tap()
  await expect(page.getByRole('switch', { name: 'New league messages' })).toBeDisabled()
  await expect.poll(() => page.evaluate('phone.state.push.registered')).toBe(false)
})

test('the settings say that notifications are off while the phone can’t get any', async ({ page, open }) => {
  await page.addInitScript(() => (sessionStorage.phone ??= '{}'))
  await open('/auth/login', 'google')
  await page.evaluate("phone.fail('push.register')")
  await signInOn(page, 'rowan')
  await page.getByRole('button', { name: 'Enable' }).tap()
  await page.evaluate(() => (location.hash = '/member/settings'))
  await expect(shown(page).getByRole('link', { name: 'Notifications Off' })).toBeVisible()
})
