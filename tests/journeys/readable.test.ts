import type { Page } from '@playwright/test'
import axe from 'axe-core'
import { expect, shown, test } from './app'

const team = '/member/team/1501'
const screens = [
  `${team}/roster`,
  `${team}/roster/player/33010/news`,
  `${team}/boxscore/11`,
  `${team}/standings`,
  `${team}/messages`,
  '/member/players/all',
  '/member/contact/form',
  '/member/upgrade/1501',
]

/**
 * Lists the problems that axe-core finds, such as missing names, roles or headings. Contrast is checked in
 * `look.test.ts`, which is much faster. Zooming is left out, because the app can't be zoomed on purpose.
 */
async function faults(page: Page): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source)
  const { violations } = await page.evaluate(() =>
    window.axe.run({
      rules: { 'color-contrast': { enabled: false }, 'meta-viewport': { enabled: false } },
      resultTypes: ['violations'],
    }),
  )
  return violations.flatMap(({ help, nodes }) => nodes.map(({ html }) => `${help}: ${html}`))
}

declare global {
  interface Window {
    axe: typeof axe
  }
}

/** Lists rows, buttons and titles that are too low for their text, so that it covers what is below. */
const overflowing = (page: Page) =>
  shown(page)
    .locator('a, button, li, h1, h2, .golfer-row, .field')
    .evaluateAll((elements) =>
      elements
        .filter(({ clientHeight, scrollHeight }) => clientHeight > 1 && scrollHeight > clientHeight + 2)
        .map(({ className, textContent }) => `${className}: ${textContent?.trim()}`),
    )

test('every screen has room for text of twice the size, and axe-core finds no problem', async ({
  page,
  signIn,
  open,
}) => {
  await signIn('rowan')
  await page.addStyleTag({ content: 'html { font-size: 200% }' })
  for (const screen of screens) {
    await open(screen)
    const heading = shown(page).getByRole('heading', { level: 1 })
    await expect(heading).toHaveCount(1)
    // The former screen's heading may still be there for a moment, so read both again until they fit.
    await expect
      .poll(async () => (await page.title()) === `${await heading.innerText()} – QOR Golf`)
      .toBe(true)
    await expect(shown(page).locator('[aria-busy=true]')).toHaveCount(0)
    expect(await overflowing(page), screen).toEqual([])
    await expect(page.getByRole('main')).toHaveCount(1)
    // A list may begin to load only now. Then it has nothing yet that the keyboard could reach.
    await expect.poll(() => faults(page), screen).toEqual([])
  }
  // Two lineups side by side would leave no room for the golfers' names.
  await open(`${team}/boxscore/11`)
  await expect(shown(page).locator('.lineups')).not.toHaveClass(/beside/)
})

test('with a keyboard, a new page can be scrolled at once, and Back returns to the link that opened it', async ({
  page,
  signIn,
  open,
}) => {
  await signIn('rowan')
  await open('/member/game/rules')
  await expect(shown(page).getByRole('group')).toBeFocused()
  const end = shown(page).locator('h2').last()
  await expect(end).not.toBeInViewport()
  await page.keyboard.press('End')
  await expect(end).toBeInViewport()

  await open(`${team}/roster`)
  const golfer = shown(page).getByRole('link', { name: /Marsh/ }).first()
  await golfer.focus()
  await page.keyboard.press('Enter')
  await page.waitForURL(/player\/33010/)
  await page.goBack()
  await expect(golfer).toBeFocused()
})

/**
 * Lists the names of all buttons as the browser passes them to screen readers. Playwright's locators only imitate
 * this.
 */
async function buttonsRead(page: Page): Promise<unknown[]> {
  const session = await page.context().newCDPSession(page)
  const { nodes } = await session.send('Accessibility.getFullAXTree')
  await session.detach()
  const buttons = nodes.filter(({ ignored, role }) => !ignored && role?.value === 'button')
  return buttons.map(({ name }) => name?.value).sort()
}

test('a screen reader announces the result of a purchase, and skips the screen behind a window', async ({
  page,
  open,
  signIn,
}) => {
  await signIn('rowan')
  await open('/member/purchase')
  await page.getByRole('radio', { name: '10 trades' }).tap()
  const buy = page.getByRole('button', { name: 'Buy Trades' })
  for (const [code, outcome] of [
    ['222', 'Your card was declined.'],
    ['123', 'Trades added. Confirmation'],
  ] as const) {
    await buy.tap()
    await page.getByLabel('Card Number').fill('4111 1111 1111 1111')
    await page.getByLabel('Expiration').fill('12/40')
    await page.getByLabel('Security Code').fill(code)
    await expect(buy).toHaveCount(0)
    expect(await faults(page)).toEqual([])
    expect(await buttonsRead(page)).toEqual(['Close', 'Purchase Trades'])
    await page.getByRole('button', { name: 'Purchase Trades' }).tap()
    const question = page.getByRole('alertdialog')
    await expect(question).toBeFocused()
    await expect.poll(() => buttonsRead(page)).toEqual(['Buy', 'Cancel'])
    await question.getByRole('button', { name: 'Buy' }).tap()
    await expect(page.getByRole('status').filter({ hasText: outcome })).toHaveCount(1)
  }
})
