/*
 * Checks the list of golfers and a golfer's page, both while play goes on and when a week ends.
 * Two clocks matter here: `game.turn` moves the service's time in minutes, `clock` moves the
 * app's. Tests that cross a deadline move the service first, so that requests sent by the app's
 * timers already meet the new state.
 */
import { expect, shown, test } from './app'

test('a member scrolls through all golfers, finds one by name, reads their page and returns to the same place in the list', async ({
  page,
  signIn,
}) => {
  await signIn('rowan')
  await page.getByRole('button', { name: 'Menu' }).tap()
  await page.getByRole('link', { name: 'Available Golfers' }).tap()
  const list = shown(page).locator('.golfer-rows')
  const rows = list.locator('.golfer-name')
  await expect(rows.first()).toHaveText('Hathermoss, Leander')
  // Each poll scrolls 2,000 px further and returns the height, so the polling itself makes the
  // list grow. It must exceed 7,000 px before the jump to 3,500.
  await expect
    .poll(() => list.evaluate((rows) => ((rows.scrollTop += 2000), rows.scrollHeight)), { intervals: [50] })
    .toBeGreaterThan(100 * 70)
  await list.evaluate((rows) => (rows.scrollTop = 3500))
  await expect(rows).not.toContainText(['Hathermoss, Leander'])
  // The list also draws a few rows above the visible ones, and not always the same number.
  const firstInView = () =>
    list.evaluate((rows) => {
      const { top } = rows.getBoundingClientRect()
      const names = [...rows.querySelectorAll('.golfer-name')]
      return names.find((name) => name.getBoundingClientRect().top > top)?.textContent
    })
  // The list may need a moment to draw the rows at its new place.
  await expect.poll(firstInView).toBe('Fenmarrow, Jorah')

  await page.getByRole('button', { name: 'Search' }).tap()
  await page.getByPlaceholder('Search').fill('mar')
  await page.locator('ion-modal').getByText('Marsh, Alden').tap()
  await expect(page).toHaveURL(/#\/member\/players\/player\/33010\/news$/)
  await expect(page.locator('ion-modal')).toHaveCount(0)
  await expect(shown(page).getByRole('group', { name: 'Alden Marsh' })).toBeFocused()
  await page.getByRole('button', { name: /^12: / }).press('Enter')
  await expect(page.getByRole('dialog')).toContainText('Points')
  await page.getByRole('button', { name: 'OK' }).tap()
  await page.getByRole('link', { name: 'Schedule' }).tap()
  await expect(page.getByText('Next 4 Tournaments')).toBeInViewport()

  await page.getByRole('button', { name: 'Back' }).tap()
  await expect.poll(firstInView).toBe('Fenmarrow, Jorah')
})

test('a golfer’s page shows live points, and sends no requests after it was closed', async ({
  page,
  game,
  signIn,
  open,
  clock,
}) => {
  await signIn('rowan')
  await open('/member/team/1501/boxscore')
  await shown(page).getByRole('link', { name: 'A. Marsh' }).tap()
  await page.getByRole('link', { name: 'Schedule' }).tap()
  const week = page.getByRole('listitem').filter({ hasText: 'Week 12' })
  for (let turn = 0; turn < 3; turn++) {
    for (let hole = 0; hole < 3; hole++) await game.control('play', { step: 'hole' })
    // The expected total comes from the reply itself, so the page must show exactly what it has
    // just received, with separators: 1234 as "1,234".
    const answer = await clock.replyAfter(16_000, /liveplayers/)
    const { player } = (await answer.json()) as { player: { total: number }[] }
    await expect(week).toContainText(player[0]!.total.toLocaleString('en-US'))
  }

  await page.getByRole('button', { name: 'Back' }).tap()
  await expect(page).toHaveURL(/boxscore$/)
  const asked = (await game.requests('liveplayers')).length
  // `runFor` fires repeated timers each time they are due, unlike `fastForward`. A minute covers
  // three waits of 16 seconds, so polling that went on would show up in the log.
  await page.clock.runFor(60_000)
  expect(await game.requests('liveplayers')).toHaveLength(asked)
})

test('an open golfer’s page shows the final points after the week', async ({
  page,
  game,
  signIn,
  open,
  clock,
}) => {
  // From Friday afternoon to five minutes before the week ends.
  const minutes = 57 * 60 + 50
  await game.turn(minutes)
  await clock.forward(minutes * 60_000)
  await signIn('rowan')
  await open('/member/team/1501/scores/player/33010/news')
  await expect(shown(page).getByText(/^Current/)).toBeVisible()
  // Five minutes before the end plus ten is five minutes after it.
  await game.turn(10)
  await clock.forward('10:00')
  await expect(shown(page).getByText('Next', { exact: true })).toBeVisible()
})

test('an open golfer’s page has the new week soon after scoring begins', async ({
  page,
  game,
  signIn,
  open,
  clock,
}) => {
  await game.control('scene', { scene: 'closing' })
  await signIn('rowan')
  await open('/member/team/1501/scores/player/33010/news')
  await page.getByRole('link', { name: 'Schedule' }).tap()
  await expect(shown(page).getByText('Week 12')).toBeVisible()
  await game.turn(21)
  // Two jumps, 21:03 in total, because `fastForward` fires a due timer at most once. A timer set
  // during the first jump can fire in the second.
  await clock.forward('20:01')
  await clock.forward('01:02')
  await expect(shown(page).getByText('Week 13')).toBeVisible()
})

test('a member can try again if a busy server doesn’t send a golfer', async ({
  page,
  game,
  signIn,
  open,
}) => {
  await signIn('rowan')
  // Two failures cover the first load and the first retry, so the second retry succeeds.
  await game.control('fault', {
    path: '/golf/razevivez/player/33010',
    kind: 'error',
    value: 'Busy.',
    times: 2,
  })
  await open('/member/players/player/33010/news')
  const tryAgain = shown(page).getByRole('button', { name: 'Try Again' })
  await tryAgain.press('Enter')
  await expect(page.getByRole('status')).toHaveText("The golfer can't be loaded now.")
  await expect(tryAgain).toBeFocused()
  await tryAgain.tap()
  await expect(shown(page).getByRole('heading', { name: 'Alden Marsh' })).toBeVisible()
  await open('/member/players/player/99999/news')
  await expect(shown(page).getByText('Golfer Not Found')).toBeVisible()
})
