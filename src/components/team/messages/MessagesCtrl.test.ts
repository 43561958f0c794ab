/*
 * Walks through the message board with its real pages and a simulated game: refreshing, finding
 * new messages, opening one and deleting it. The list stays open beside the detail page, so a
 * change made in one can be checked in the other. The steps build on each other, because every
 * message added at the top shifts the row numbers used later.
 */
import { expect, it, vi } from 'vitest'
import { h, type FunctionalComponent } from 'vue'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { openPage } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import Details from './details.vue'
import MessagesPage from './index.vue'
import { useMessagesService } from './MessagesService'

// Vitest moves `vi.mock` calls above the imports, so the pages already load with these
// replacements.
vi.mock('@/components/layout/popup')
// Without a real browser no row has a height, so the list can't find out which rows are visible.
vi.mock('virtua/vue', () => {
  const Virtualizer: FunctionalComponent<{ data: unknown[] }> = ({ data }, { slots }) =>
    h(
      'ul',
      data.map((item) => h('li', slots.default!({ item }))),
    )
  return { Virtualizer }
})
vi.mock('@/components/layout/AppWindow.vue', () => import('../../../../tests/PlainWindow'))

it('shows new messages after a refresh, opens the tapped one, and deletes only that', async () => {
  const { world } = await playAs('rowan', '1501')
  const team = '/member/team/1501'
  const list = await openPage(team, MessagesPage, { teamId: '1501' }, TeamCtrl)
  const first = () => list.rows('.date-row-text').slice(0, 2)
  const [newest, next] = [
    'FROM: Bogey Bunch Unread Re: Who has Marsh?',
    'FROM: Tee Time Tigers Unread Who has Marsh?',
  ]
  await vi.waitFor(() => expect(first()).toEqual([newest, next]))
  const held = world.messages.filter(({ team }) => team === '1501')
  // The copy has its own id and a later `sent`, so it counts as a separate, newer message.
  world.messages.unshift({ ...held[0]!, id: '9000', subject: 'Fore!', sent: held[0]!.sent + 1000 })
  await list.tap('Refresh')
  await vi.waitFor(() => expect(first()).toEqual(['FROM: Bogey Bunch Unread Fore!', newest]))
  // The check for new messages has found one.
  world.messages.unshift({ ...held[0]!, id: '9001', subject: 'Eagle!', sent: held[0]!.sent + 2000 })
  // Nothing is tapped here. The changed totals raise `event:newMessages`, on which the list loads
  // itself again.
  await useMessagesService().updateTotals()
  await vi.waitFor(() => expect(first()[0]).toBe('FROM: Bogey Bunch Unread Eagle!'))

  const { id } = held[1]!
  // The two added messages have pushed `held[1]` from row 1 down to row 3.
  list.root.querySelectorAll<HTMLElement>('.date-row')[3]!.click()
  await vi.waitFor(() => expect(list.router.currentRoute.value.path).toBe(`${team}/message/${id}`))
  const params = { teamId: '1501', messageId: id }
  const page = await openPage(team, Details, params, TeamCtrl)
  await vi.waitFor(() =>
    expect(page.read()).toMatch(/Who has Marsh\? .*The friend is me. – Tee Time Tigers Delete Reply$/),
  )
  // Opening the message has marked it as read, and the list must show that without a refresh.
  await vi.waitFor(() => expect(list.rows('.date-row-text')[3]).toBe(next.replace('Unread ', '')))
  await page.tap('Delete')
  await vi.waitFor(() => expect(page.router.currentRoute.value.path).toBe(`${team}/messages`))
  await vi.waitFor(() =>
    expect(world.messages.filter(({ deleted }) => deleted).map((message) => message.id)).toEqual([id]),
  )
  // The message below the deleted one has moved up into row 3.
  expect(list.rows('.date-row-text')[3]).toBe('FROM: Bunker Buddies Good luck everybody')
})
