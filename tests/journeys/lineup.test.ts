import type { Page } from '@playwright/test'
import { expect, notices, shown, test } from './app'

const teams = [
  { id: '1509', name: 'Divot Diggers' },
  { id: '1540', name: 'Plugged Lies' },
  { id: '1601', name: 'Moving Day' },
]

const golfers = (page: Page) => shown(page).locator('.golfer-name')

async function lineupOf(page: Page, id: string, name: string): Promise<string[]> {
  await page.evaluate((id) => (location.hash = `#/member/team/${id}/roster`), id)
  await expect(shown(page).getByText(name)).toBeVisible()
  await expect(golfers(page)).toHaveCount(6)
  return golfers(page).allTextContents()
}

/**
 * Makes all cached lineups old, as if some hours had passed. The app still shows them until it has loaded new ones.
 */
const outdate = (page: Page) =>
  page.evaluate(() => {
    for (const [key, text] of Object.entries(localStorage)) {
      if (key.startsWith('qor/teams/')) localStorage.setItem(key, text.replace(/^(\d+),\d*/, '$1,1'))
    }
  })

/** Reads all lineups in the page. There are two while one screen slides over another. */
const readLineups = () =>
  [...document.querySelectorAll('.lineup')].map((lineup) => ({
    title: lineup.closest('.ion-page')!.querySelector('ion-title')!.textContent,
    golfers: [...lineup.querySelectorAll('.golfer-name')].map(({ textContent }) => textContent),
  }))

test.describe('with movement', () => {
  test.use({ reducedMotion: 'no-preference' })

  test('a member who switches teams quickly always sees the right lineup', async ({ page, signIn, game }) => {
    await game.control('scene', { scene: 'trading' })
    await signIn('three')
    const lineups = new Map<string, string[]>()
    for (const { id, name } of teams) lineups.set(name, await lineupOf(page, id, name))
    expect(new Set([...lineups.values()].map(String)).size).toBe(3)

    // Now the app has to load every lineup again. The replies arrive late and in the wrong order.
    await outdate(page)
    await page.reload()
    await game.control('fault', { path: '/golf/razevivez/team/*/mock', kind: 'reorder' })
    await game.control('fault', { path: '/golf/razevivez/team/*/mock', kind: 'delay', value: 150 })
    for (let turn = 0; turn < 10; turn++) {
      await page.evaluate((id) => (location.hash = `#/member/team/${id}/roster`), teams[turn % 3]!.id)
      await page.waitForTimeout(40 + 60 * (turn % 4))
      for (const { title, golfers } of await page.evaluate(readLineups)) {
        const team = teams.find(({ name }) => title!.includes(name))!
        expect(golfers).toEqual(lineups.get(team.name))
      }
    }
    await expect(page.locator('.lineup')).toHaveCount(1)
  })
})

test('the cached lineup appears before the server has answered', async ({ page, signIn, game }) => {
  await signIn('rowan')
  await lineupOf(page, '1501', 'Fairway Foxes')
  await game.control('fault', { path: '/golf/*', kind: 'hold' })
  await page.reload()
  await expect(golfers(page).first()).toHaveText('Marsh, Alden')
})

test('a lineup that was opened offline is updated once the phone is online', async ({
  page,
  open,
  signIn,
  game,
}) => {
  await signIn('rowan')
  await open('/member/team/1501/roster', 'google')
  await expect(golfers(page)).toHaveCount(6)
  await page.evaluate('phone.online(false)')
  await outdate(page)
  await page.reload()
  await expect(golfers(page).first()).toHaveText('Marsh, Alden')
  const lineup = ['33025', '33017', '33024', '33041', '33066', '33102']
  await game.control('team', { id: '1501', set: { lineup } })
  await page.evaluate('phone.online(true)')
  await expect(golfers(page).first()).toHaveText('Stannock, Emrys')
})

test('a member can try again if the lineup doesn’t load', async ({ page, signIn, game }) => {
  await signIn('rowan')
  await game.control('fault', {
    path: '/golf/razevivez/team/1501/mock',
    kind: 'status',
    value: 503,
    times: 1,
  })
  await page.evaluate(() => (location.hash = '#/member/team/1501/roster'))
  await expect(notices(page)).toContainText('Roster retrieval failed.')
  await page.getByRole('button', { name: 'Try Again' }).tap()
  await expect(golfers(page)).toHaveCount(6)
})

test('a member who opens a deleted team sees a notice and their other teams', async ({
  page,
  signIn,
  game,
}) => {
  await signIn('three')
  await game.control('fault', {
    path: '/golf/razevivez/team/1540/mock',
    kind: 'error',
    value: 'Access denied.',
  })
  await page.evaluate(() => (location.hash = '#/member/team/1540/roster'))
  await expect(page).toHaveURL(/#\/member\/teams$/)
  await expect(shown(page).getByText('Team no longer available.')).toBeVisible()
})

test('a confirmation appears once, and not again when the member returns to the tab', async ({
  page,
  signIn,
}) => {
  await signIn('rowan')
  await page.evaluate(() => (location.hash = '#/member/team/1501/roster/confirm/40-98765'))
  await expect(shown(page).getByText('Saved. Confirmation #')).toBeVisible()
  // A bookmark made now doesn't confirm anything again.
  await expect(page).toHaveURL(/1501\/roster$/)
  // A notice that has just appeared would also be shown on the next screen.
  await page.waitForTimeout(800)
  const tabs = page.locator('.tab-bar a')
  await tabs.nth(1).tap()
  await expect(page).toHaveURL(/boxscore$/)
  await expect(notices(page)).toBeHidden()
  await tabs.nth(0).tap()
  await expect(page).toHaveURL(/roster/)
  await expect(shown(page).getByText('Marsh, Alden')).toBeVisible()
  await expect(notices(page)).toBeHidden()
})

test('a link can’t put its own words into a confirmation', async ({ page, signIn }) => {
  await signIn('rowan')
  const words = encodeURIComponent('1-. Your card was declined! Call us.')
  await page.evaluate((words) => (location.hash = `#/member/team/1501/roster/confirm/${words}`), words)
  await expect(shown(page).getByText('Marsh, Alden')).toBeVisible()
  await page.waitForTimeout(500)
  await expect(page.getByText('declined')).toHaveCount(0)
})

test('a tapped place doesn’t look busy for good if its list can’t be loaded offline', async ({
  page,
  game,
  signIn,
  open,
}) => {
  await game.control('scene', { scene: 'trading' })
  await page.route(/assets\/(players|GolferList)-.*\.js$/, (request) => request.abort())
  await signIn('rowan')
  await open('/member/team/1501/roster')
  await expect(shown(page).locator('.place-action').first()).toBeVisible()
  await page.context().setOffline(true)
  await shown(page).locator('.place-action').first().tap()
  await expect(notices(page).getByText('Network error')).toBeVisible()
  await expect(shown(page).locator('.place-action ion-spinner')).toHaveCount(0)
})
