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

/** As after some hours: the kept lineups serve until new ones have come. */
const outdate = (page: Page) =>
  page.evaluate(() => {
    for (const [key, text] of Object.entries(localStorage)) {
      if (key.startsWith('qor/teams/')) localStorage.setItem(key, text.replace(/^(\d+),\d*/, '$1,1'))
    }
  })

/** Every lineup in the page: while one screen slides over the other there are two. */
const readLineups = () =>
  [...document.querySelectorAll('.lineup')].map((lineup) => ({
    title: lineup.closest('.ion-page')!.querySelector('ion-title')!.textContent,
    golfers: [...lineup.querySelectorAll('.golfer-name')].map(({ textContent }) => textContent),
  }))

test.describe('with movement', () => {
  test.use({ reducedMotion: 'no-preference' })

  test('however quickly a member switches teams, each lineup is that team’s', async ({
    page,
    signIn,
    game,
  }) => {
    await game.control('scene', { scene: 'trading' })
    await signIn('three')
    const lineups = new Map<string, string[]>()
    for (const { id, name } of teams) lineups.set(name, await lineupOf(page, id, name))
    expect(new Set([...lineups.values()].map(String)).size).toBe(3)

    // Every lineup is asked for anew, and the answers come late and out of order.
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

test('the lineup shows before the server has answered', async ({ page, signIn, game }) => {
  await signIn('rowan')
  await lineupOf(page, '1501', 'Fairway Foxes')
  await game.control('fault', { path: '/golf/*', kind: 'hold' })
  await page.reload()
  await expect(golfers(page).first()).toHaveText('Marsh, Alden')
})

test('opened without a connection, the lineup is brought up to date with it', async ({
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

test('a lineup that can’t be had is asked for again', async ({ page, signIn, game }) => {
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

test('a team that is gone leads back to the others, with a word', async ({ page, signIn, game }) => {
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

test('anybody can write a confirmation into an address, but nothing in it runs', async ({ page, signIn }) => {
  await signIn('rowan')
  const number = encodeURIComponent('40-1<img src=x onerror="document.title=1">')
  await page.evaluate((number) => (location.hash = `#/member/team/1501/roster/confirm/${number}`), number)
  await expect(shown(page).getByText('Saved. Confirmation #1<img src=x')).toBeVisible()
  await expect(shown(page).locator('.flash img')).toHaveCount(0)
})
