import type { Locator, Page } from '@playwright/test'
import { expect, notices, shown, test } from './app'

/** Checks that a field and its label are visible between the title bar and the button. */
async function expectInView(field: Locator) {
  await expect
    .poll(() =>
      field.evaluate((input) => {
        const box = input.closest('.field')!.getBoundingClientRect()
        const room = input.closest('ion-content')!.getBoundingClientRect()
        return box.top >= room.top && box.bottom <= room.bottom
      }),
    )
    .toBe(true)
}

const field = (page: Page, name: string) => page.getByLabel(name, { exact: true })

test('a visitor signs up on a small phone, and the keyboard never hides a field', async ({
  page,
  open,
  game,
}) => {
  await page.setViewportSize({ width: 320, height: 568 })
  await open('/auth/join')
  await field(page, 'Full Name').tap()
  await page.setViewportSize({ width: 320, height: 315 })
  const typed = {
    'Full Name': 'mary ann smith',
    Email: 'mary@example.com',
    Password: 'secret12',
    Answer: 'Rex',
  }
  for (const [name, text] of Object.entries(typed)) {
    await field(page, name).focus()
    await expectInView(field(page, name))
    await field(page, name).pressSequentially(text)
  }
  const signUp = page.getByRole('button', { name: 'Sign Up' })
  await expect(signUp).toBeDisabled()
  await field(page, 'Hint').tap()
  await page.getByRole('radio', { name: 'Who was your childhood hero?' }).tap()
  await signUp.tap()

  await expect(page).toHaveURL(/#\/member\/teams$/)
  await expect(notices(page)).toContainText('Welcome to Qorvanta.')
  const [request] = await game.requests('/myaccount/register/')
  expect(Object.fromEntries(request!.params)).toMatchObject({
    firstname: 'Mary Ann',
    lastname: 'Smith',
    passhintquestion: 'Who was your childhood hero?',
  })
})

test('a visitor is asked before they lose a started sign-up', async ({ page, open }) => {
  await open('/auth/join')
  await field(page, 'Full Name').fill('Mary Smith')
  await page.getByRole('link', { name: 'Contact' }).tap()
  await page.getByRole('button', { name: 'Cancel' }).tap()
  await expect(field(page, 'Full Name')).toHaveValue('Mary Smith')
  await page.getByRole('link', { name: 'Contact' }).tap()
  await page.getByRole('button', { name: 'OK' }).tap()
  await expect(page).toHaveURL(/#\/auth\/contact$/)
})

test('the question whether to leave a sign-up closes once the account is created', async ({ page, open }) => {
  // With animations, My Teams opens before the question has closed.
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await open('/auth/login')
  await expect(field(page, 'Email')).toBeVisible()
  await open('/auth/join')
  await field(page, 'Full Name').fill('Mary Smith')
  await field(page, 'Email').fill('mary@example.com')
  await field(page, 'Password').fill('secret12')
  await field(page, 'Hint').tap()
  await page.getByRole('radio', { name: 'Who was your childhood hero?' }).tap()
  await field(page, 'Answer').fill('Rex')
  let answer = () => {}
  const isAsked = new Promise<void>((done) => (answer = done))
  await page.route('**/myaccount/register/', async (route) => {
    await isAsked
    await route.continue()
  })
  await page.getByRole('button', { name: 'Sign Up' }).tap()
  await page.goBack()
  const question = page.getByRole('alertdialog')
  await expect(question).toContainText('Skip Registration')
  answer()
  await expect(shown(page).getByText('Add Team')).toBeVisible()
  await expect(question).toBeHidden()
  // The router changes the address only after the question has closed.
  await page.waitForTimeout(300)
  await expect(page).toHaveURL(/#\/member\/teams$/)
})

test('two quick steps back ask a visitor once, and both are taken', async ({ page, open }) => {
  await open('/')
  for (const path of ['/auth/login', '/auth/join']) {
    await page.evaluate((path) => (location.hash = path), path)
    await expect(shown(page).locator('form')).toBeVisible()
  }
  await field(page, 'Full Name').fill('Mary Smith')
  await page.evaluate(() => {
    history.back()
    setTimeout(() => history.back(), 20)
  })
  await page.getByRole('button', { name: 'OK' }).tap()
  await expect(page.getByRole('link', { name: 'Sign In' })).toBeVisible()
  await expect(page.getByRole('alertdialog')).toBeHidden()
})

test('the password field is marked after a wrong password until it changes', async ({ page, open }) => {
  await open('/auth/login')
  const password = field(page, 'Password')
  await field(page, 'Email').fill('rowan@example.com')
  await password.fill('birdie19')
  await password.press('Enter')
  await expect(notices(page)).toContainText('Login failed. Please try again.')
  await expect(password).toHaveAttribute('aria-invalid', 'true')
  await password.fill('birdie1')
  await expect(password).not.toHaveAttribute('aria-invalid', 'true')
})

test('a member who forgot their password can sign in, but never sees the password', async ({
  page,
  open,
}) => {
  await open('/auth/forgot')
  await field(page, 'Email').fill('rowan@example.com')
  await page.getByRole('button', { name: 'Next' }).tap()
  await page.getByRole('textbox', { name: /Answer/ }).fill('Pebbles')
  await page.getByRole('button', { name: 'Verify' }).tap()
  await expect(page.getByText('Congratulations!')).toBeVisible()
  expect(await page.content()).not.toContain('birdie18')
  await page.getByRole('button', { name: 'Sign In' }).tap()
  await expect(page).toHaveURL(/#\/member\/teams$/)
})

test('a visitor writes to customer service', async ({ page, open, game }) => {
  await open('/auth/contact/form')
  await field(page, 'Full Name').fill('Mary Smith')
  // Somebody else may use the phone after "Sign In", so the form must be empty then.
  await page.getByRole('link', { name: 'Sign In' }).tap()
  await expect(field(page, 'Password')).toBeVisible()
  await open('/auth/contact')
  await page.getByRole('button', { name: 'Email' }).tap()
  await page.getByRole('button', { name: 'Send' }).tap()
  await expect(page.getByText('Required', { exact: true })).toHaveCount(4)
  await field(page, 'Full Name').fill('rené o’brien')
  await field(page, 'Email').fill('rene@example.com')
  await field(page, 'Reason').tap()
  await page.getByRole('radio', { name: 'Lineup' }).tap()
  await field(page, 'Explain').fill('“Where” is it?')
  await page.getByRole('button', { name: 'Send' }).tap()
  await expect(page).toHaveURL(/#\/auth\/contact\/sent$/)
  const [request] = await game.requests('/scripts/contactus.cgi')
  expect(Object.fromEntries(request!.params)).toMatchObject({
    fullname: "Rene O'Brien",
    problem: 'Roster',
    message: '"Where" is it?',
  })
})
