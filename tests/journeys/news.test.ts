import type { Page } from '@playwright/test'
import { expect, shown, test } from './app'

const rows = (page: Page) => shown(page).locator('.row-list li')

const links = [
  '<a href="/golf/razevivez/player/33010">the golfer</a>',
  '<a href="/golf/razevivez/register">the sign-up</a>',
  '<a href="https://elsewhere.example/page">a page</a>',
  '<a href="/links/rules.pdf">a document</a>',
  '<a href="javascript:document.title=1">a trap</a>',
]

test('links in an article open golfers, the sign-up, pages and documents, and nothing else', async ({
  page,
  open,
  signIn,
  game,
}) => {
  await game.control('publish', {
    kind: 'game-news',
    headline: 'Links',
    content: `<p>${links.join(' ')}</p>`,
  })
  await signIn('rowan')
  await open('/member/news/game', 'iphone')
  await rows(page).filter({ hasText: 'Links' }).getByRole('link').tap()
  const link = (name: string) => shown(page).getByRole('link', { name })
  const opened = () =>
    page.evaluate('[...phone.shown.windows.map(({ address }) => address), ...phone.shown.outside]')

  await link('the golfer').tap()
  await expect(page).toHaveURL(/#\/member\/players\/player\/33010\/news$/)
  await page.goBack()
  await link('the sign-up').tap()
  await expect(page).toHaveURL(/#\/member\/reg\/newteam/)
  await page.goBack()
  await link('a page').tap()
  await expect.poll(opened).toEqual(['https://elsewhere.example/page'])
  await link('a document').tap()
  await expect.poll(opened).toEqual(['https://elsewhere.example/page', expect.stringMatching(/rules\.pdf$/)])
  await expect(shown(page).getByText('a trap')).toBeVisible()
  await expect(link('a trap')).toHaveCount(0)
})

test('new articles appear at the top without moving the one that is being read, and count as read', async ({
  page,
  signIn,
  game,
  clock,
}) => {
  await signIn('rowan')
  await page.evaluate(() => (location.hash = '#/member/news/players'))
  await expect(rows(page)).toHaveCount(20)
  const read = rows(page).nth(12)
  await read.evaluate((row) => row.scrollIntoView())
  const text = (await read.textContent())!
  const place = (await read.boundingBox())!.y

  for (const headline of ['First', 'Second']) {
    await game.control('publish', { kind: 'golfer-news', golfer: '33010', headline })
  }
  await clock.forward('11:00')
  await expect(rows(page).first()).toContainText('Second')
  expect((await rows(page).filter({ hasText: text }).boundingBox())!.y).toBeCloseTo(place, 0)
  await shown(page).getByRole('button', { name: 'Menu' }).tap()
  const menuEntry = page.getByRole('link', { name: 'Latest Golfer News' })
  await expect(menuEntry).toHaveText('Latest Golfer News')

  await page.getByRole('link', { name: 'My Teams' }).tap()
  await expect(page).toHaveURL(/#\/member\/teams$/)
  await game.control('publish', { kind: 'golfer-news', golfer: '33010', headline: 'Third' })
  await clock.forward('31:00')
  await shown(page).getByRole('button', { name: 'Menu' }).tap()
  await expect(menuEntry).toHaveText(/^Latest Golfer News\s*1$/)
})
