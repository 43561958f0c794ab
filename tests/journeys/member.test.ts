import type { Page } from '@playwright/test'
import { expect, shown, signInOn, test } from './app'

/** The part of the scripted phone that these tests use. */
interface ScriptedPhone {
  back(): void
  online(on: boolean): void
  shown: { exited: boolean; windows: { address: string; load(): void; close(): void }[] }
}

const phone = <T>(page: Page, play: (phone: ScriptedPhone) => T) =>
  page.evaluate(`(${play})(window.phone)`) as Promise<T>

const menu = (page: Page) => page.getByRole('navigation', { name: 'Menu', exact: true })

async function openFromMenu(page: Page, name: string) {
  await shown(page).getByRole('button', { name: 'Menu' }).tap()
  await menu(page).getByText(name).tap()
  await expect(menu(page)).toBeHidden()
}

test('the cached teams appear before the server has answered', async ({ page, open, signIn, game }) => {
  await signIn('three')
  await expect(shown(page).getByText('Latest News')).toBeVisible()
  await game.control('fault', { path: '/scripts/*', kind: 'hold' })
  await game.control('fault', { path: '/golf/razevivez/*', kind: 'hold' })
  await open()
  await page.reload()
  for (const text of ['Divot Diggers', 'Plugged Lies', 'Moving Day', 'Latest News']) {
    await expect(shown(page).getByText(text)).toBeVisible()
  }
  await expect(shown(page).locator('article').first()).toBeVisible()
})

test('the teams stay visible offline, and are updated once the phone is online', async ({
  page,
  open,
  signIn,
  game,
  clock,
}) => {
  await signIn('rowan')
  await open('/member/team/1501/roster', 'google')
  await expect(shown(page).getByText('Fairway Foxes')).toBeVisible()
  await clock.quiet()
  await phone(page, (phone) => phone.online(false))
  await game.control('team', { id: '1501', set: { name: 'Fairway Wolves' } })
  await page.evaluate(() => (location.hash = '#/member/teams'))
  await page.getByRole('button', { name: 'Cancel' }).tap()
  await expect(shown(page).getByText('Showing cached data.')).toBeVisible()
  await expect(shown(page).getByText('Fairway Foxes')).toBeVisible()

  await clock.forward('01:00')
  await phone(page, (phone) => phone.online(true))
  await expect(shown(page).getByText('Fairway Wolves')).toBeVisible()
  await expect(shown(page).getByText('Showing cached data.')).toBeHidden()
})

test('an open My Teams screen shows playoff points once the first ones arrive', async ({
  page,
  game,
  signIn,
  clock,
}) => {
  await game.control('scene', { scene: 'playoff-trading' })
  await signIn('rowan')
  const team = shown(page).getByRole('link', { name: /Fairway Foxes/ })
  await expect(team).toContainText(/\d,\d{3} pts/)
  // Go to Thursday, 4:55. The first playoff round begins at 5:00, shortly after the app has loaded the member's
  // points.
  await game.turn(38 * 60 + 50)
  await clock.replyAfter('38:50:00', /myaccount/)
  await expect(team).toContainText(/\d,\d{3} pts/)
  await game.turn(7)
  await clock.forward('02:40')
  // Short steps: after a long one the app loads everything anew, as after a sleep.
  for (let step = 0; step < 12; step++) await clock.forward('00:20')
  await expect(team).toContainText('Foxes0 playoffs')
})

test('a member switches teams in the menu, and Back leads to My Teams', async ({ page, open, signIn }) => {
  await signIn('three')
  await open('/', 'google')
  await expect(page).toHaveURL(/#\/member\/teams$/)
  await shown(page).getByText('Divot Diggers').tap()
  await expect(page).toHaveURL(/\/member\/team\/1509\//)
  await openFromMenu(page, 'Plugged Lies')
  await expect(page).toHaveURL(/\/member\/team\/1540\/roster$/)
  await expect(shown(page).getByText('Plugged Lies')).toBeVisible()
  await shown(page).getByRole('button', { name: 'Menu' }).tap()
  await expect(menu(page).locator('[aria-current]')).toHaveText('Plugged Lies')

  // The menu is open, so the first press of the back button only closes it.
  await phone(page, (phone) => phone.back())
  await expect(page.locator('ion-menu')).not.toHaveClass(/show-menu/)
  // The next one leads past the former team.
  await phone(page, (phone) => phone.back())
  await expect(page).toHaveURL(/#\/member\/teams$/)
  await expect(shown(page).locator('ion-title')).toHaveText('My Teams')
  await phone(page, (phone) => phone.back())
  await expect.poll(() => phone(page, (phone) => phone.shown.exited)).toBe(true)
})

test('a team that was signed up on the web site opens when the member comes back', async ({
  page,
  context,
  open,
  signIn,
}) => {
  await signIn('noteam')
  // The phone's store sells nothing, so the app can't take payments and names the web site.
  await page.evaluate(() => sessionStorage.setItem('phone', '{"store": {"sells": false}}'))
  await open('/', 'google')
  await expect(page).toHaveURL(/#\/member\/teams$/)
  await shown(page).getByText('You can sign up your new team online at').getByRole('link').tap()
  await expect.poll(() => phone(page, (phone) => phone.shown.windows.length)).toBe(1)
  await phone(page, (phone) => phone.shown.windows[0]!.load())
  await expect.poll(() => phone(page, (phone) => phone.shown.windows.length)).toBe(2)

  const site = await context.newPage()
  await site.goto(await phone(page, (phone) => phone.shown.windows[1]!.address))
  await site.getByLabel('Team name').fill('Bogey Brigade')
  await site.getByRole('button').click()
  await expect(site.getByText('Thank you.')).toBeVisible()
  await phone(page, (phone) => phone.shown.windows[1]!.close())

  await expect(page).toHaveURL(/\/member\/team\/\d+\/roster$/)
  await expect(shown(page).getByText('Bogey Brigade')).toBeVisible()
})

test('a member cancels signing out, and then signs out and leaves no password behind', async ({
  page,
  signIn,
}) => {
  // The menu's code arrives only after the member has tapped "Menu".
  await page.route('**/assets/ion-menu*.js', async (route) => {
    await page.waitForTimeout(500)
    await route.continue()
  })
  await signIn('rowan')
  for (const answer of ['Cancel', 'Goodbye']) {
    await shown(page).getByRole('button', { name: 'Menu' }).tap()
    await page.getByRole('button', { name: 'Sign Out' }).tap()
    await page.getByRole('button', { name: answer }).tap()
    if (answer === 'Cancel') await expect(shown(page).getByText('Fairway Foxes')).toBeVisible()
  }
  await page.getByRole('link', { name: 'Sign In' }).tap()
  await expect(page.getByLabel('Email')).toHaveValue('')
  await expect(page.getByLabel('Password', { exact: true })).toHaveValue('')
})

test('a member whose sign-in has expired is told and signs in again', async ({ page, signIn, game }) => {
  await signIn('rowan')
  await game.control('token', { member: 5001 })
  await page.evaluate(() => (location.hash = '#/member/team/1501/boxscore'))
  await expect(page.getByText('Your login has expired.')).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).tap()
  await signInOn(page, 'rowan')
})

test('open windows close when a link leads to the sign-in, and the member stays signed in', async ({
  page,
  signIn,
}) => {
  await signIn('rowan')
  await page.evaluate(() => (location.hash = '#/member/contact'))
  await page.getByRole('button', { name: 'Email' }).tap()
  await page.getByLabel('Reason').tap()
  await expect(page.getByRole('radio', { name: 'Lineup' })).toBeVisible()
  await page.evaluate(() => (location.hash = '#/auth/login'))
  await shown(page).getByRole('link', { name: 'Fairway Foxes' }).first().tap()
  await expect(page).toHaveURL(/#\/member\/team\/1501\//)
})

test('a newcomer isn’t sent to the web site while the phone’s store is starting', async ({
  page,
  open,
  game,
}) => {
  await game.control('scene', { scene: 'picking' })
  await open('/auth/login', 'google')
  await page.evaluate("phone.hold('billing.start')")
  await signInOn(page, 'noteam')
  // The app keeps an empty space for "Add Team" until the store has started.
  await expect(shown(page).locator('.new-team-place')).toBeVisible()
  await expect(shown(page).getByText('You can sign up your new team online')).toBeHidden()
  await page.evaluate("phone.mend('billing.start')")
  await expect(shown(page).getByRole('link', { name: 'Add Team' })).toBeVisible()
})
