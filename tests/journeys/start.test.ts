import { expect, notices, shown, signInOn, test } from './app'

test('a visitor signs in and stays signed in', async ({ page, open, signIn }) => {
  await open()
  await expect(page.getByRole('link', { name: 'Sign In' })).toBeVisible()
  await signIn('rowan')
  await expect(shown(page).getByText('Fairway Foxes')).toBeVisible()
  await open()
  await expect(page).toHaveURL(/#\/member\/teams$/)
})

test('a browser tab follows when another tab signs in another member', async ({
  page,
  context,
  game,
  signIn,
}) => {
  await signIn('rowan')
  const other = await context.newPage()
  await other.goto(`${game.url}/#/member/teams`)
  await shown(other).getByRole('button', { name: 'Menu' }).tap()
  await other.getByRole('button', { name: 'Sign Out' }).tap()
  await other.getByRole('button', { name: 'Goodbye' }).tap()
  await other.getByRole('link', { name: 'Sign In' }).tap()
  await signInOn(other, 'three')
  await expect(shown(page).getByText('Divot Diggers')).toBeVisible()
})

test('after signing out, Back on Android leaves the app', async ({ page, open }) => {
  await open('/auth/login', 'google')
  await signInOn(page, 'rowan')
  for (const [path, title] of [
    ['/member/contact', 'Contact Us'],
    ['/member/news/game', 'Latest Game News'],
  ]) {
    await page.evaluate((path) => (location.hash = path!), path)
    await expect(shown(page).locator('ion-title')).toHaveText(title!)
  }
  await shown(page).getByRole('button', { name: 'Menu' }).tap()
  await page.getByRole('button', { name: 'Sign Out' }).tap()
  await page.getByRole('button', { name: 'Goodbye' }).tap()
  await expect(page.getByRole('link', { name: 'Sign In' })).toBeVisible()
  await page.evaluate('phone.back()')
  await expect.poll(() => page.evaluate('phone.shown.exited')).toBe(true)
})

test('a member who starts the app offline sees a notice, and the app continues once it is online', async ({
  page,
  open,
}) => {
  await page.addInitScript(() => (sessionStorage.phone ??= '{"connection":"none"}'))
  await open('/', 'google')
  await expect(page.getByRole('alertdialog')).toContainText('The network is unreachable.')
  await page.getByRole('button', { name: 'OK' }).tap()
  await expect(page.getByRole('link')).toHaveText(['Sign In'])
  await page.evaluate('phone.online(true)')
  await expect(page.getByRole('link')).toHaveText([/^Sign Up for \d{4}$/, 'Sign In'])
})

test('a member can empty a full storage', async ({ page, open, game }) => {
  await page.goto(`${game.url}/manifest.webmanifest`)
  await page.evaluate(() => {
    for (let text = 'x'.repeat(1e6), count = 0; text; count++) {
      try {
        localStorage.setItem(`qor/teams/${count}`, `1,;"${text}"`)
      } catch {
        text = text.slice(text.length / 2 + 1)
      }
    }
  })
  await open()
  await expect(page.getByRole('alertdialog')).toContainText('Not enough storage available.')
  await page.getByRole('button', { name: 'Delete' }).tap()
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage).length)).toBeLessThan(10_000)
})

test('a member sees a notice if a screen can’t be loaded, or gets the newer version of the app', async ({
  page,
  context,
  open,
}) => {
  await open('/auth/login')
  const forgot = page.getByText('Forgot your password?')
  await forgot.waitFor()
  await context.setOffline(true)
  await forgot.tap()
  await expect(notices(page)).toContainText('Network error. Check internet connection.')
  await expect(page).toHaveURL(/#\/auth\/login$/)
  await context.setOffline(false)
  await page.route('**/assets/forgot*.js', (route) => route.fulfill({ status: 404 }), { times: 1 })
  await forgot.tap()
  await expect(page.getByRole('button', { name: 'Next' })).toBeVisible()
})

test('a member sees a notice if the app’s files don’t load, and can try again', async ({ page, open }) => {
  await page.route('**/assets/visitorScreens*.js', (route) => route.abort())
  await open('/auth/login')
  await expect(page.getByText('Connection Failed')).toBeVisible()
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Try Again' }).tap()
  await expect(page.getByRole('button', { name: 'Sign In' })).toBeVisible()
})

test('an address that is opened while the app starts isn’t lost', async ({ page, open }) => {
  await page.route('**/assets/visitorScreens*.js', async (route) => {
    await page.evaluate(() => (location.hash = '#/auth/about'))
    await route.continue()
  })
  await open('/auth/login')
  await expect(shown(page).getByText('What is QOR Razevi Vez?')).toBeVisible()
  await expect(page).toHaveURL(/#\/auth\/about$/)
})
