import type { Page } from '@playwright/test'
import { expect, shown, test } from './app'

const team = '/member/team/1501'
const week = (page: Page, number: number) =>
  shown(page).getByRole('link', { name: new RegExp(`^Week ${number}\\b`) })
const own = (page: Page) => shown(page).getByRole('link', { name: /Fairway Foxes.*this week/ })

test('the schedule opens each week, and every table opens at the member’s own team', async ({
  page,
  signIn,
  open,
}) => {
  await signIn('rowan')
  await open(`${team}/standings/12`)
  await expect(own(page)).toBeInViewport()
  await shown(page).getByTitle('Matchup schedule').click()
  await week(page, 11).click()
  await expect(shown(page).locator('ion-title')).toContainText('Week 11')
  await expect(own(page)).toBeInViewport()
  await shown(page).getByRole('button', { name: 'Back' }).click()
  await expect(week(page, 11)).toBeInViewport()

  await open(`${team}/scores/schedule/12`)
  await week(page, 11).click()
  await expect(shown(page).getByText('Week 11 Scores')).toBeVisible()
})

test('scrolling up in the best 100 teams does not pull to refresh', async ({ page, signIn, open }) => {
  await signIn('exact')
  await open('/member/team/1518/standings/12')
  await expect(shown(page).getByRole('link', { name: /Lost Ball Legion/ })).toBeInViewport()
  const list = shown(page).locator('.best-teams')
  const before = await list.evaluate(({ scrollTop }) => scrollTop)
  const devTools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...ys: number[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints: ys.map((y) => ({ x: 200, y })) })
  let pulled = 0
  // A screen that has just opened ignores the first touches, and the list may still move to the member's row.
  await expect(async () => {
    await touch('touchStart', 300)
    for (const y of [320, 360, 400, 440]) await touch('touchMove', y)
    await touch('touchEnd')
    pulled += await page.locator('.refresher-active').count()
    expect(await list.evaluate(({ scrollTop }) => scrollTop)).toBeLessThan(before)
  }).toPass()
  expect(pulled).toBe(0)
})

test('the list of the best 100 teams is reordered during play', async ({
  page,
  game,
  signIn,
  open,
  clock,
}) => {
  await signIn('rowan')
  await open(`${team}/standings/12`)
  await expect(own(page)).toBeInViewport()

  for (let hole = 0; hole < 9; hole++) await game.control('play', { step: 'hole' })
  const answer = await clock.replyAfter('02:01', /livestandings/)
  const { standings, own: told } = await answer.json()
  await expect(own(page)).toHaveText(
    new RegExp(`^${told.weekrank}\\D.*${told.weektotal.toLocaleString('en-US')}`),
  )
  await expect(own(page)).toBeInViewport()

  // The list has a hundred teams, but the page contains only the visible ones.
  expect(standings.teams).toHaveLength(100)
  const places = (await shown(page).locator('[data-row]').allInnerTexts()).map(parseFloat)
  expect(places).toEqual([...places].sort((a, b) => a - b))
  expect(places.length).toBeLessThan(60)
})

test('after the season the tables still have their tabs, and buddies in the same league have no tag', async ({
  page,
  game,
  signIn,
  open,
}) => {
  await game.control('scene', { scene: 'new-season' })
  await signIn('rowan')
  await open(`${team}/standings/18`)
  await shown(page).getByRole('link', { name: 'Buddies' }).click()
  await expect(own(page)).toBeVisible()
  await expect(shown(page).getByText('in league')).toHaveCount(0)
  await shown(page).getByRole('link', { name: 'Top 100' }).click()
  await expect(shown(page).getByText('in league').first()).toBeVisible()
})
