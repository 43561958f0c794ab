import type { Page } from '@playwright/test'
import { expect, shown, test } from './app'

// These tests have many steps, so give them more time on a busy machine.
test.beforeEach(() => test.slow())

const field = (page: Page, name: string) => page.getByLabel(name, { exact: true })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Creates a visitor's account, and opens the empty lineup of the new team. */
async function createAccount(page: Page) {
  await field(page, 'Full Name').fill('Mary Ann Smith')
  await field(page, 'Email').fill('mary@example.com')
  await field(page, 'Password').fill('secret12')
  // As phones copy it: with blanks and invisible marks around it, and so longer than a zip code.
  await field(page, 'Zip Code').fill(' \u202a75001-1234\u202c ')
  await button(page, 'Next').tap()
  await field(page, 'Question').tap()
  await page.getByRole('radio', { name: 'Who was your childhood hero?' }).tap()
  await field(page, 'Answer').fill('Rex')
  await page.locator('ion-modal').getByRole('button', { name: 'Next' }).tap()
  await expect(page).toHaveURL(/#\/reg\/newteam$/)
}

async function typeCard(page: Page) {
  await field(page, 'Card Number').fill('4111111111111111')
  await field(page, 'Expiration').fill('12/39')
  await page.getByLabel(/Security Code/).fill('123')
}

/** Golfers who are cheap enough for one lineup. They are next to each other in the list. */
const golfers = [
  'Garrowby, Tam',
  'Colquitane, Rafe',
  'Hexley, Caspian',
  'Pantlow, Idris',
  'Ruddlestowe, Macon',
]
const sixth = 'Wickersley, Ambrose'

async function pick(page: Page, golfer: string) {
  await shown(page).getByText('Choose a golfer').first().tap()
  const list = shown(page).locator('.golfer-rows')
  const choice = list.getByRole('button', { name: `Pick ${golfer}` })
  // Only the visible part of the list is in the page. Scroll up and down until it contains the golfer.
  await expect
    .poll(
      async () => {
        await list.evaluate((rows) => (rows.scrollTop = rows.scrollTop < 2400 ? 2800 : 2300))
        return choice.count()
      },
      { timeout: 15_000 },
    )
    .toBe(1)
  await choice.tap()
  await expect(shown(page).locator('.lineup')).toContainText(golfer)
}

test('a newcomer signs up a paid team with six golfers, and is charged once even if the reply is lost', async ({
  page,
  open,
  game,
}) => {
  await game.control('scene', { scene: 'picking' })
  await page.setViewportSize({ width: 360, height: 640 })
  // A bookmark of the page "Sign-ups have closed", from last autumn.
  await open('/auth/reg/unavailable')
  await createAccount(page)
  for (const golfer of [...golfers, sixth]) await pick(page, golfer)
  // The new text comes after the suggested name, wherever the member taps.
  await field(page, 'Team name').tap()
  await page.keyboard.type(' Birdie Bunch')
  await button(page, 'Next').tap()

  await page.getByRole('radio', { name: /^Complete/ }).tap()
  await button(page, 'Purchase').tap()
  await typeCard(page)
  // Back ends the purchase and closes its question.
  await button(page, 'Register Team').tap()
  await expect(button(page, 'Buy')).toBeVisible()
  await page.goBack()
  await expect(button(page, 'Buy')).toBeHidden()
  await button(page, 'Next').tap()
  await button(page, 'Purchase').tap()
  // The app has forgotten the card with the screen.
  await typeCard(page)
  // The server gets the order, but its reply gets lost.
  await page.route('**/register/confirm/', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await button(page, 'Register Team').tap()
  await button(page, 'Buy').tap()
  await expect(shown(page).getByText('Cannot access. Check network connection.')).toBeVisible()
  await page.unroute('**/register/confirm/')
  await button(page, 'Purchase').tap()

  await expect(page).toHaveURL(/#\/member\/team\/\d+\/roster$/)
  await expect(shown(page).getByText('Saved. Confirmation #')).toBeVisible()
  await expect(shown(page).locator('ion-title')).toContainText('Team Mary Ann Birdie Bunch')
  for (const golfer of golfers) await expect(shown(page).locator('.lineup')).toContainText(golfer)
  // Back must lead to My Teams, not to the steps of the sign-up.
  await page.goBack()
  await expect(page).toHaveURL(/#\/member\/teams$/)
  await expect(shown(page).getByText('Birdie Bunch')).toBeVisible()
  const orders = await game.requests('/register/confirm')
  const numbers = orders.map(({ params }) => Object.fromEntries(params).transaction)
  expect(new Set(numbers).size).toBe(1)
})

test('a member whose team name is refused after the payment chooses another name at no cost', async ({
  page,
  open,
  signIn,
  game,
}) => {
  await signIn('rich')
  await open('/member/reg/newteam/form')
  const name = page.getByRole('textbox', { name: 'Team Name' })
  await name.fill('Free Beer')
  await button(page, 'Next').tap()
  await page.getByRole('radio', { name: /^Complete/ }).tap()
  await button(page, 'Purchase').tap()
  await typeCard(page)
  await button(page, 'Register Team').tap()
  await button(page, 'Buy').tap()
  await expect(shown(page).getByText('Your team is paid for.')).toBeVisible()

  // The member cancels the sign-up. They can use the payment later.
  await button(page, 'Cancel').tap()
  const question = page.getByRole('alertdialog')
  await expect(question).toContainText('Your payment stands')
  await question.getByRole('button', { name: 'OK' }).tap()
  await expect(page).toHaveURL(/#\/member\/teams$/)
  await open('/member/reg/newteam/form')
  await name.fill('Bunker Busters')
  await button(page, 'Next').tap()
  await expect(shown(page).getByText('You can now sign it up as “Bunker Busters”.')).toBeVisible()
  await button(page, 'Done').tap()
  await expect(shown(page).getByText('Saved. Confirmation #')).toBeVisible()
  const cards = (await game.requests('/register/confirm')).filter(({ params }) =>
    params.some(([field]) => field === 'creditcardnumber'),
  )
  expect(cards).toHaveLength(1)
})

test('a member who first stays in a sign-up and then leaves it goes back to where they came from', async ({
  page,
  open,
  signIn,
}) => {
  await signIn('rich')
  for (const [address, title] of [
    ['/member/settings', 'Settings'],
    ['/member/teams', 'My Teams'],
  ]) {
    await open(address)
    // Settings has a heading "My Teams", too, so look only at the screen's title.
    await expect(shown(page).getByRole('heading', { name: title, level: 1 })).toBeVisible()
  }
  await open('/member/reg/newteam/form')
  await page.getByRole('textbox', { name: 'Team Name' }).fill('Bunker Busters')
  await page.goBack()
  const question = page.getByRole('alertdialog')
  await question.getByRole('button', { name: 'Cancel' }).tap()
  await expect(question).toBeHidden()
  await expect(page).toHaveURL(/newteam\/form$/)
  await button(page, 'Back').tap()
  await question.getByRole('button', { name: 'OK' }).tap()
  await expect(page).toHaveURL(/teams$/)
  await expect(shown(page).getByRole('heading', { name: 'My Teams', level: 1 })).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL(/settings$/)
})

test('a sign-up keeps everything that the visitor has typed and chosen', async ({ page, open, game }) => {
  await game.control('scene', { scene: 'picking' })
  await open('/auth/reg')
  await field(page, 'Full Name').fill('Mary')
  await page.getByRole('link', { name: 'Contact' }).tap()
  await page.getByRole('link', { name: 'Sign Up' }).tap()
  await expect(field(page, 'Full Name')).toHaveValue('Mary')

  await createAccount(page)
  await pick(page, golfers[0]!)
  await button(page, 'Menu').tap()
  await page.getByRole('link', { name: 'Rules' }).tap()
  await expect(shown(page).locator('ion-title')).toContainText('Official Rules')
  await button(page, 'Back').tap()
  await expect(shown(page).locator('.lineup')).toContainText(golfers[0]!)
  // The account is complete without a street.
  await shown(page).getByRole('button', { name: 'Back' }).tap()
  await button(page, 'Set Lineup').tap()
  await expect(shown(page).locator('.lineup')).toContainText(golfers[0]!)

  await button(page, 'Cancel').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).tap()
  await expect(page).toHaveURL(/#\/auth\/login$/)
  await page.getByRole('link', { name: 'Sign Up', exact: true }).tap()
  await expect(field(page, 'Full Name')).toHaveValue('')
})

test('a member who is too late to pick golfers for this week is told before they pay', async ({
  page,
  game,
  signIn,
  clock,
}) => {
  await game.control('scene', { scene: 'closing' })
  await signIn('rowan')
  await shown(page).getByText('Add Team').tap()
  await pick(page, golfers[0]!)
  await game.turn(21)
  await clock.forward('21:00')
  await expect(page).toHaveURL(/#\/member\/reg\/newteam\/form$/)
  await expect(shown(page).getByText('Lineup selection has ended.')).toBeVisible()
})
