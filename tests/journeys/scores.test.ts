import type { Page } from '@playwright/test'
import { expect, shown, test, type AppClock } from './app'

const scores = '/member/team/1501/boxscore'
const matchup = (page: Page) => shown(page).getByRole('region', { name: 'Matchup' })
const names = (page: Page) => matchup(page).getByRole('heading').allInnerTexts()
const league = (page: Page) => shown(page).getByRole('region', { name: 'League Scores' })

const points = (text: string) => Number(text.replace(/\D/g, ''))

interface Feed {
  scoreboard: { teamid: string; total: number }[]
}

/**
 * Moves the app's clock forward by `seconds`, and returns the live feed that the app then loads. After failures, the
 * app waits longer than 30 seconds.
 */
async function nextFeed(clock: AppClock, seconds = 30): Promise<Feed> {
  return (await clock.replyAfter((seconds + 1) * 1000, /livestats/)).json()
}

test('points and the order of matchups change during play', async ({ page, game, signIn, open, clock }) => {
  await signIn('rowan')
  await open(scores)
  await expect(matchup(page).getByText('Ansgrave & District Open')).toBeVisible()

  // Scroll to the league's scores. When their rows change places, the list must not scroll.
  await league(page).scrollIntoViewIfNeeded()
  const place = await league(page).boundingBox()

  const orders = new Set<string>()
  for (let turn = 0; turn < 4; turn++) {
    for (let hole = 0; hole < 3; hole++) await game.control('play', { step: 'hole' })
    const { scoreboard } = await nextFeed(clock)
    const total = (id: string) =>
      scoreboard.find(({ teamid }) => teamid === id)!.total.toLocaleString('en-US')
    await expect(matchup(page)).toContainText(`Fairway Foxes ${total('1501')}`)
    await expect(matchup(page)).toContainText(`Bogey Bunch ${total('1502')}`)
    await expect(league(page)).toContainText(total('1502'))

    const lines = await league(page).getByRole('listitem').allInnerTexts()
    const teams = lines.map((line) =>
      line
        .split('\n')
        .filter((text) => /^[\d,]+$/.test(text))
        .map(points),
    )
    const leaders = teams.map(([leader]) => leader!)
    expect(teams.every(([leader, other = 0]) => leader! >= other)).toBe(true)
    expect(leaders).toEqual([...leaders].sort((a, b) => b - a))
    expect(teams.flat().sort()).toEqual(scoreboard.map(({ total }) => total).sort())
    orders.add(String(lines.map((line) => line.split('\n')[0])))
  }
  expect(orders.size).toBeGreaterThan(1)
  expect(await league(page).boundingBox()).toMatchObject({ y: place!.y })
})

test('the content doesn’t move while scores load, during a refresh, or when the round ends', async ({
  page,
  game,
  signIn,
  open,
  clock,
}) => {
  await signIn('rowan')
  await page.evaluate(() => {
    const scope = window as unknown as { shift: number }
    scope.shift = 0
    const add = (list: PerformanceObserverEntryList) => {
      for (const entry of list.getEntries()) scope.shift += (entry as unknown as { value: number }).value
    }
    new PerformanceObserver(add).observe({ type: 'layout-shift' })
  })
  await open(scores)
  const golfers = shown(page).getByRole('region', { name: 'Fairway Foxes' })
  await expect(golfers).toContainText('Running')

  // Only the live feed tells who is playing. Delay it: after a refresh, the screen must keep showing this until the
  // feed arrives.
  const fault = { path: '/javascript/livestats.cgi', kind: 'delay', value: 1500, times: 1 }
  await game.control('fault', fault)
  const asked = page.waitForRequest(/livestats/)
  const answer = page.waitForResponse(/livestats/)
  await shown(page).getByRole('button', { name: 'Refresh' }).press('Enter')
  // When the app asks for the live feed, the new report is already on the screen.
  await asked
  expect(await golfers.innerText()).toContain('thru')
  await answer

  await game.control('play', { step: 'round' })
  await nextFeed(clock)
  await expect(matchup(page)).toContainText('End of Round 2')
  await expect(golfers).not.toContainText('Running')
  expect(await page.evaluate(() => (window as unknown as { shift: number }).shift)).toBeLessThan(0.02)
})

test('golfers are listed below the name of their team', async ({ page, signIn, open }) => {
  await signIn('rowan')
  await open('/member/team/1501/boxscore')
  const matchup = shown(page).getByRole('region', { name: 'Matchup' })
  await expect(matchup.getByRole('heading').first()).toHaveText(/Fairway Foxes/)
  await expect(shown(page).locator('.golfer-score.home').first()).toContainText('Marsh')
})

test('after quick taps on several matchups, the last one shows', async ({ page, game, signIn, open }) => {
  await game.control('scene', { scene: 'playoffs-1' })
  await signIn('rowan')
  await open(scores)
  await expect(matchup(page).getByText('Fairway Foxes')).toBeVisible()
  const lines = league(page).getByRole('link')
  const wanted = (await lines.nth(2).innerText()).split('\n')[0]!

  await game.control('fault', {
    path: '/golf/razevivez/team/1501/boxscore',
    kind: 'delay',
    value: 600,
    times: 1,
  })
  for (const line of [0, 1, 2]) await lines.nth(line).tap()
  await expect.poll(() => names(page)).toEqual([wanted])
  await page.waitForTimeout(800)
  expect(await names(page)).toEqual([wanted])

  // Open a golfer's page and come back. The matchup that the member has chosen must still be visible.
  await shown(page).getByRole('region', { name: wanted }).getByRole('link').first().tap()
  await expect(page).toHaveURL(/\/scores\/player\/\d+\/news$/)
  await page.goBack()
  await expect.poll(() => names(page)).toEqual([wanted])
  await page.getByRole('link', { name: 'Lineup' }).tap()
  await page.getByRole('link', { name: 'Scores' }).tap()
  await expect.poll(() => names(page)).toEqual(['Fairway Foxes'])
})

test('each team sees what its access code allows', async ({ page, game, signIn, open }) => {
  await signIn('basic')
  await open('/member/team/1541/boxscore')
  await expect(shown(page).getByText('Week 11 Scores')).toBeVisible()
  await expect(matchup(page)).toContainText('final')
  await shown(page).getByText('Upgrade today!').tap()
  await page.getByRole('dialog').getByRole('button', { name: 'No Thanks' }).tap()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await open('/member/team/1602/boxscore')
  await expect(matchup(page)).toContainText('in progress')
  for (const barred of ['1511', '1571']) {
    await open(`/member/team/${barred}/boxscore`)
    await expect(shown(page).getByText('Access Restricted')).toBeVisible()
    await expect(page.getByRole('link', { name: 'Standings' })).toHaveCount(0)
    expect(await game.requests(`/team/${barred}/boxscore`)).toEqual([])
  }
  expect(await game.requests('livestats')).toEqual([])
})

test('the app sends no requests while it is paused, offline or low on battery, and goes on afterwards', async ({
  page,
  game,
  signIn,
  open,
}) => {
  await page.clock.install()
  await signIn('rowan')
  await open(scores, 'google')
  await expect(matchup(page).getByText('Ansgrave & District Open')).toBeVisible()
  const checks = async () => (await game.requests('livestats')).length
  const before = await checks()

  const phone = (play: string) => page.evaluate(`phone.${play}`)
  for (const [away, back] of [
    ['pause()', 'resume()'],
    ['online(false)', 'online(true)'],
    ['battery(4)', 'battery(60)'],
  ]) {
    const asked = await checks()
    await phone(away!)
    await page.clock.runFor(120_000)
    expect(await checks()).toBe(asked)
    await phone(back!)
    await page.clock.runFor(2000)
    await expect.poll(checks).toBe(asked + 1)
  }
  expect(before).toBeGreaterThan(0)
})

test('a refresh without a connection says so, and shows no points as live', async ({
  page,
  signIn,
  open,
}) => {
  await signIn('rowan')
  await open(scores, 'google')
  // The tournament appears with the first live feed.
  await expect(matchup(page)).toContainText('in progressAnsgrave & District Open')
  await page.evaluate('phone.online(false)')
  await expect(matchup(page)).toContainText('not live')
  await shown(page).getByRole('button', { name: 'Refresh' }).press('Enter')
  await expect(page.getByRole('status').filter({ hasText: 'Update failed.' })).toHaveCount(1)
  await expect(matchup(page)).toContainText('not live')
  await expect(matchup(page)).toContainText('Round 2')
  await page.evaluate('phone.online(true)')
  await expect(matchup(page)).toContainText('in progress')
})

test('points are no longer shown as live when the feed fails', async ({
  page,
  game,
  signIn,
  open,
  clock,
}) => {
  await signIn('rowan')
  await open(scores)
  const golfers = shown(page).getByRole('region', { name: 'Fairway Foxes' })
  await expect(matchup(page)).toContainText('in progress')
  await expect(golfers).toContainText('Running')

  await game.control('fault', { path: '/javascript/livestats.cgi', kind: 'status', value: 500, times: 3 })
  for (const wait of [30, 60, 120]) await nextFeed(clock, wait)
  await expect(matchup(page)).toContainText('not live')
  await expect(golfers).not.toContainText('Running')
  expect(await names(page)).toEqual(['Fairway Foxes', 'Bogey Bunch'])
  await nextFeed(clock, 240)
  await expect(golfers).toContainText('Running')
  await expect(matchup(page)).toContainText('in progress')

  // When nobody plays, the server replies "no live stats". This isn't an error, so the matchup stays "in progress".
  const nothing = { kind: 'error', value: 'Sorry, no live stats.', times: 1 }
  await game.control('fault', { path: '/javascript/livestats.cgi', ...nothing })
  await nextFeed(clock)
  await expect(golfers).not.toContainText('Running')
  await expect(matchup(page)).toContainText('in progress')
})

for (const [screen, address, report] of [
  ['Scores', scores, '/golf/razevivez/team/1501/boxscore/13'],
  ['the standings', '/member/team/1501/standings', '/golf/razevivez/team/1501/standings'],
] as const) {
  test(`open ${screen} change to the new week once its report is ready`, async ({
    page,
    game,
    signIn,
    open,
    clock,
  }) => {
    await game.control('scene', { scene: 'closing' })
    await signIn('rowan')
    await open(address)
    await expect(shown(page).getByText(/^Week 12/)).toBeVisible()
    await expect(shown(page).getByText('Bogey Bunch').first()).toBeVisible()

    await game.control('fault', { path: report, kind: 'error', value: 'Not available.', times: 1 })
    await game.turn(21)
    await clock.replyAfter('21:00', new RegExp(report))
    await expect(shown(page).getByText('Bogey Bunch').first()).toBeVisible()
    await clock.forward('01:05')
    await expect(shown(page).getByText(/^Week 13/)).toBeVisible()
  })
}

test('a tournament lists its golfers, and a tap on points shows how they add up', async ({
  page,
  game,
  signIn,
  open,
  clock,
}) => {
  await signIn('rowan')
  await open(scores)
  await matchup(page).getByText('Ansgrave & District Open').tap()
  const team = shown(page).getByRole('region', { name: 'Fairway Foxes' })
  await expect(team.getByRole('link')).toHaveCount(6)
  await expect(shown(page).getByText('Game Leaders')).toBeVisible()

  // Let golfers play, so that their points change.
  for (let hole = 0; hole < 9; hole++) await game.control('play', { step: 'hole' })
  const answer = await clock.replyAfter(16_000, /livestats.*event=/)
  const { player } = (await answer.json()) as {
    player: { NAME: string; RPPLAYERID: string; total: number }[]
  }
  const marsh = player.find(({ NAME }) => NAME === 'Marsh, Alden')!
  const points = marsh.total.toLocaleString('en-US')
  await team.getByRole('button', { name: `${points} points of Alden Marsh` }).tap()
  const card = page.getByRole('dialog')
  await expect(card).toContainText(`Points ${points}`)
  await card.getByRole('button', { name: 'OK' }).tap()

  await team.getByRole('link', { name: 'Alden Marsh' }).tap()
  await expect(page).toHaveURL(new RegExp(`/scores/player/${marsh.RPPLAYERID}/news$`))
  await page.goBack()
  await expect(team.getByRole('link')).toHaveCount(6)
})

test('the result of a tournament appears if the phone was asleep when it ended', async ({
  page,
  game,
  signIn,
  open,
  clock,
}) => {
  await signIn('rowan')
  await open('/member/team/1501/scores/event/12/7012')
  const marsh = shown(page).getByRole('link', { name: 'Alden Marsh' }).first()
  await expect(marsh).toContainText('-9 thru 13')

  await game.turn(58 * 60)
  await clock.forward('58:00:00')
  await expect(marsh).toContainText('1: -25')
})
