import type { Page } from '@playwright/test'
import { expect, shown, test } from './app'

const team = '/member/team/1501'
const screens = [
  `${team}/roster`,
  `${team}/boxscore/11`,
  `${team}/standings`,
  `${team}/messages`,
  '/member/players/all',
  '/member/contact/form',
]

/** What is higher than the row, button or title that it stands in, and so runs into its neighbour. */
const overflowing = (page: Page) =>
  shown(page)
    .locator('a, button, li, h1, h2, .golfer-row, .field')
    .evaluateAll((elements) =>
      elements
        .filter(({ clientHeight, scrollHeight }) => clientHeight > 1 && scrollHeight > clientHeight + 2)
        .map(({ className, textContent }) => `${className}: ${textContent?.trim()}`),
    )

test('every row holds its text at twice the size, and each screen has one heading and one main part', async ({
  page,
  signIn,
  open,
}) => {
  await signIn('rowan')
  await page.addStyleTag({ content: 'html { font-size: 200% }' })
  for (const screen of screens) {
    await open(screen)
    await expect(shown(page).locator('[aria-busy=true]')).toHaveCount(0)
    expect(await overflowing(page), screen).toEqual([])
    const heading = shown(page).getByRole('heading', { level: 1 })
    await expect(heading).toHaveCount(1)
    await expect(page).toHaveTitle(`${await heading.innerText()} – QOR Golf`)
    await expect(page.getByRole('main')).toHaveCount(1)
  }
})

test('a member who has only a keyboard reads on at once, and comes back to where he left', async ({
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
