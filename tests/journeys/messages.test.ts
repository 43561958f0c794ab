import type { Page } from '@playwright/test'
import { expect, notices, shown, signInOn, test, type Game } from './app'

const board = '/member/team/1501/messages'
const rows = (page: Page) => shown(page).locator('.date-row')
const badge = (page: Page) => page.locator('.tab-bar ion-badge')

/** Opens the menu of a message and taps an action. The right click does the same as a long press. */
async function choose(page: Page, subject: string, action: string) {
  await rows(page).filter({ hasText: subject }).click({ button: 'right' })
  await page.getByRole('dialog').getByRole('button', { name: action }).tap()
}

/** Opens a message and taps "Reply". */
async function startReply(page: Page) {
  await rows(page).filter({ hasText: 'Good luck everybody' }).tap()
  await page.getByRole('button', { name: 'Reply' }).tap()
}

async function actions(game: Game) {
  const sent = await game.requests('/team/1501/messages/')
  return sent.filter(({ method }) => method === 'POST').map(({ path }) => path.split('/').pop())
}

test('messages that a member changes offline are changed on the server once and in order, even after a restart', async ({
  page,
  open,
  signIn,
  game,
}) => {
  await signIn('rowan')
  await open(board, 'google')
  await expect(badge(page)).toHaveText('2')
  await page.evaluate('phone.online(false)')
  await choose(page, 'Good luck everybody', 'Mark as Unread')
  await expect(badge(page)).toHaveText('3')
  await choose(page, 'Re: Who has Marsh?', 'Delete Message')
  await expect(rows(page).filter({ hasText: 'Re: Who has Marsh?' })).toHaveCount(0)
  await expect(badge(page)).toHaveText('2')

  await page.reload()
  await expect(rows(page).first()).toContainText('Who has Marsh?')
  await expect(badge(page)).toHaveText('2')
  expect(await actions(game)).toEqual([])
  await page.evaluate('phone.online(true)')
  await expect.poll(() => actions(game)).toEqual(['unread', 'delete'])
  await expect(badge(page)).toHaveText('2')
})

test('a message comes back if deleting it fails', async ({ page, open, signIn, game }) => {
  await signIn('rowan')
  await open(board)
  await game.control('fault', {
    path: '/golf/razevivez/team/1501/messages/delete',
    kind: 'status',
    value: 503,
  })
  await choose(page, 'Good luck everybody', 'Delete Message')
  await expect(shown(page).getByText('Cannot access. Check network connection.')).toBeVisible()
  await expect(rows(page).filter({ hasText: 'Good luck everybody' })).toBeVisible()
})

test('a reply goes only to the sender, once, and the next message doesn’t keep that recipient', async ({
  page,
  open,
  signIn,
  game,
}) => {
  await signIn('rowan')
  await open(board)
  await startReply(page)
  const form = page.locator('ion-modal')
  await expect(form.getByLabel('To', { exact: true })).toHaveText('Bunker Buddies Add Team')
  await form.getByRole('textbox', { name: 'Message' }).fill('You too')

  // The server will send the message, but its reply will get lost.
  const path = '/golf/razevivez/team/1501/messages/email'
  await game.control('fault', { path, kind: 'status', value: 503, beside: true, times: 1 })
  await form.getByRole('button', { name: 'Send' }).tap()
  await expect(notices(page).getByText('Cannot send. Please try again.')).toBeVisible()
  await form.getByRole('button', { name: 'Send' }).tap()
  await expect(form).toHaveCount(0)
  const sent = (await game.requests(path)).map(({ params }) => Object.fromEntries(params))
  expect(sent).toHaveLength(2)
  expect(sent[0]).toMatchObject({ subject: 'Re: Good luck everybody', message: 'You too' })
  expect(sent[1]!.transaction).toBe(sent[0]!.transaction)

  await page.getByRole('button', { name: 'Back' }).tap()
  await page.getByRole('button', { name: 'New Message' }).tap()
  await expect(form.getByLabel('To', { exact: true })).toHaveText('Add Team')
  await expect(form.getByLabel('Subject')).toHaveValue('')
})

test('a message can be sent again if the member has left the form while it was being sent', async ({
  page,
  open,
  signIn,
  game,
}) => {
  await signIn('rowan')
  await open(board)
  await startReply(page)
  const text = page.getByRole('textbox', { name: 'Message' })
  await text.fill('See you on the first tee')
  const path = '/golf/razevivez/team/1501/messages/email'
  await game.control('fault', { path, kind: 'delay', value: 1000, times: 1 })
  await game.control('fault', { path, kind: 'status', value: 503, times: 1 })
  await page.getByRole('button', { name: 'Send' }).tap()
  await expect.poll(() => game.requests(path)).toHaveLength(1)
  await page.evaluate((address) => (location.hash = address), board)
  await expect(notices(page).getByText('Cannot send. Please try again.')).toBeVisible()
  await startReply(page)
  await expect(text).toHaveValue('See you on the first tee')
})

test('a second tap on the trash doesn’t open the next message', async ({ page, open, signIn }) => {
  await page.clock.install()
  await signIn('rowan')
  await open(board)
  const row = shown(page).locator('.swipe-row').first()
  await expect(row).toBeVisible()
  await row.evaluate((element) => (element.scrollLeft = 100))
  const { x, y, width, height } = (await row.boundingBox())!
  const tapTrash = () => page.touchscreen.tap(x + width - 40, y + height / 2)
  const message = (await row.textContent())!
  // Stop the app's clock, so that both taps come at the same moment, however slow the machine is.
  await page.clock.pauseAt(Date.now() + 5000)
  await tapTrash()
  await expect(row).not.toHaveText(message)
  await tapTrash()
  await page.clock.resume()
  await expect(page.getByRole('status').getByText('Message deleted')).toBeVisible()
  await expect(page).toHaveURL(/messages$/)
})

test('the next member reads nothing about a message that was on its way at the sign-out', async ({
  page,
  open,
  signIn,
  game,
}) => {
  await signIn('rowan')
  await open(board)
  await startReply(page)
  await page.getByRole('textbox', { name: 'Message' }).fill('You too')
  const path = '/golf/razevivez/team/1501/messages/email'
  await game.control('fault', { path, kind: 'delay', value: 5000 })
  const answer = page.waitForResponse((reply) => reply.url().includes(path))
  await page.getByRole('button', { name: 'Send' }).tap()
  await expect.poll(() => game.requests(path)).toHaveLength(1)

  await page.evaluate(() => (location.hash = '/member/teams'))
  await shown(page).getByRole('button', { name: 'Menu' }).tap()
  await page.getByRole('button', { name: 'Sign Out' }).tap()
  await page.getByRole('button', { name: 'Goodbye' }).tap()
  await page.getByRole('link', { name: 'Sign In' }).tap()
  await signInOn(page, 'rich')
  await answer
  // If the app showed a notice about the former member's message, it would appear within this time.
  await page.waitForTimeout(1000)
  await expect(notices(page).getByText('Cannot send')).toHaveCount(0)
})
