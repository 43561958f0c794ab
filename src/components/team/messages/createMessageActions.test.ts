/*
 * Drives the store against a simulated game server and compares the POST requests that arrive, the
 * read states on the board and the counts. Before each test the whole list is loaded, 45 messages
 * with two unread; the tests then vary the connection, the server's replies or the signed-in
 * member. Changes have to show before the server knows of them, and waiting ones must reach it in
 * order. The last table tests the merging rules of the queue by calling `withAction` directly.
 */
import { beforeEach, expect, it, test, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { playAs } from '../../../../tests/playAs'
import { useMessagesService } from './MessagesService'
import { withAction, type QueuedAction } from './queuedActions'

type Game = Awaited<ReturnType<typeof playAs>>

/** Lists the actions that were sent to the server, for example "read 4211". */
const told = ({ sent }: Game) =>
  sent.filter(({ method }) => method === 'POST').map(({ fields }) => `${fields.action} ${fields.id}`)

const goOnline = (online: boolean) => useSettingsService().setOnline(online)

let game: Game
let messages: ReturnType<typeof useMessagesService>
/** Ids of three messages. The first two are unread, the third was read. */
let [first, second, third]: string[] = []

beforeEach(async () => {
  game = await playAs('rowan', '1501')
  messages = useMessagesService()
  // Passing 0 as the second argument allows a cached list but starts at the first page: the slice
  // runs from 0 to (2 + 1) * 20 = 60, enough for all 45 messages.
  const board = await messages.findByTeam(2, 0)
  ;[first, second] = board.filter(({ read }) => read === 'N').map(({ id }) => String(id))
  third = String(board.find(({ read }) => read === 'Y')!.id)
  game.sent.length = 0
})

/**
 * A deleted message has no entry here, so a missing key means that it is off the board.
 */
const states = () =>
  Object.fromEntries(
    messages
      .recall()
      .filter(({ id }) => [first, second, third].includes(String(id)))
      .map(({ id, read }) => [id, read]),
  )

it('keeps offline changes, and sends them once and in order', async () => {
  goOnline(false)
  await messages.read(first!)
  await messages.read(third!, false)
  await messages.remove(first!)
  await messages.remove(second!)
  expect(told(game)).toEqual([])
  expect(states()).toEqual({ [third!]: 'N' })
  // Two of 45 messages are gone, both unread, and the third now counts as unread: 43 and 1.
  expect(messages.getTotals()).toEqual({ total: 43, unread: 1 })

  goOnline(true)
  // Both calls get the same running promise; two separate runs could send an action twice.
  await Promise.all([messages.queue(), messages.queue()])
  expect(told(game)).toEqual([`read ${first}`, `unread ${third}`, `delete ${first}`, `delete ${second}`])
  expect(states()).toEqual({ [third!]: 'N' })
  expect(messages.getTotals()).toEqual({ total: 43, unread: 1 })
})

it('stops at an action that can’t be sent, and tries it again later', async () => {
  goOnline(false)
  for (const id of [first!, second!, third!]) await messages.remove(id)
  goOnline(true)
  game.replies['/messages/delete'] = { error: 'Busy.' }
  await messages.queue()
  expect(told(game)).toEqual([`delete ${first}`])
  expect(states()).toEqual({})
  delete game.replies['/messages/delete']
  await messages.queue()
  expect(told(game).slice(1)).toEqual([`delete ${first}`, `delete ${second}`, `delete ${third}`])
})

it('sends an action even if the server refuses an older one', async () => {
  goOnline(false)
  await messages.read(first!)
  goOnline(true)
  game.replies['/messages/read'] = { error: 'No.' }
  // The queue stops at the refused read, so this deletion is sent directly, past it.
  expect(await messages.remove(second!)).toBe(true)
  expect(told(game)).toEqual([`read ${first}`, `delete ${second}`])
  expect(await messages.remove(first!)).toBe(true)
  await messages.queue()
  // The confirmed deletion also drops the older read of the same message, so the last `queue` call
  // sends nothing.
  expect(told(game).slice(2)).toEqual([`read ${first}`, `delete ${first}`])
})

it('shows a change at once, and undoes it if it fails', async () => {
  const release = game.holdReplies('/messages/delete')
  game.replies['/messages/delete'] = new Error('lost')
  const removal = messages.remove(first!)
  // The action is queued before the first `await`, so the board changes while the reply is still
  // held back.
  expect(states()).toEqual({ [second!]: 'N', [third!]: 'Y' })
  expect(messages.getUnread()).toBe(1)
  release()
  await expect(removal).rejects.toThrow('Cannot access. Check network connection.')
  expect(states()).toEqual({ [first!]: 'N', [second!]: 'N', [third!]: 'Y' })
  expect(messages.getUnread()).toBe(2)
  // The game may have deleted the message all the same, so the list is loaded again.
  expect(messages.hasExpired()).toBe(true)
  await messages.queue()
  expect(told(game)).toHaveLength(1)
})

it('keeps an action if the connection is lost while it is sent', async () => {
  const release = game.holdReplies('/messages/read')
  game.replies['/messages/read'] = new Error('lost')
  const marking = messages.read(first!)
  // Going offline earlier would keep the request from being sent at all.
  await vi.waitFor(() => expect(told(game)).toHaveLength(1))
  goOnline(false)
  release()
  expect(await marking).toBe(true)
  expect(messages.getUnread()).toBe(1)
})

it('sends offline actions after the sign-out, but only when their own member signs in again', async () => {
  const login = useLoginService()
  goOnline(false)
  await messages.remove(first!)
  await messages.read(second!)
  await login.leave()
  goOnline(true)
  // The check in each round covers what came before it: first the sign-out, then the sign-in of
  // another member, who doesn't have the team whose actions wait.
  for (const user of ['three', 'rowan']) {
    expect(told(game)).not.toContainEqual(expect.stringMatching(/delete|read/))
    await login.login({ email: `${user}@example.com`, password: 'birdie18' })
    // No team is selected yet.
    await messages.queue()
  }
  expect(told(game).slice(-2)).toEqual([`delete ${first}`, `read ${second}`])
})

it('sends the last actions before the member signs out', async () => {
  game.replies['/messages/delete'] = { error: 'Busy.' }
  goOnline(false)
  await messages.remove(first!)
  goOnline(true)
  await messages.queue()
  delete game.replies['/messages/delete']
  await useLoginService().leave()
  expect(told(game).slice(0, 2)).toEqual([`delete ${first}`, `delete ${first}`])
})

it('counts correctly even if a list was requested before a change', async () => {
  const release = game.holdReplies('/messages/')
  const loading = messages.findByTeam(0, true)
  // The list request must be out before the deletion is confirmed; its reply then counts as too
  // old, and `load` asks again.
  await vi.waitFor(() => expect(game.sent).toHaveLength(1))
  await messages.remove(first!)
  release()
  await loading
  expect(states()).toEqual({ [second!]: 'N', [third!]: 'Y' })
  expect(messages.getTotals()).toEqual({ total: 44, unread: 1 })
})

it('deletes a message that was opened before the list was loaded', async () => {
  messages.clearCache()
  await messages.findMessage(first!)
  await messages.remove(first!)
  expect(told(game)).toEqual([`delete ${first}`])
  // Opening the message left a list of one entry that is marked as expired, so this call asks the
  // server: 45 - 1 = 44.
  expect(await messages.findByTeam(2, 0)).toHaveLength(44)
})

it('marks a cached message as read again when it is opened', async () => {
  await messages.findMessage(first!)
  await messages.read(first!, false)
  game.sent.length = 0
  await messages.findMessage(first!)
  // `findMessage` doesn't wait for its own read action, so this joins the running queue until it
  // is sent.
  await messages.queue()
  expect(told(game)).toEqual([`read ${first}`])
  expect(states()[first!]).toBe('Y')
})

const [read, unread, remove] = (['read', 'unread', 'remove'] as const).map((action) => ({ id: 7, action }))
const other: QueuedAction = { id: 8, action: 'unread' }

// In "there and back", the string '7' matches the number 7: the new read cancels the waiting
// unread and isn't added, since an earlier read is still queued. A deletion leaves earlier actions
// in place.
test.each([
  ['twice the same', [read], read, [read]],
  ['the opposite', [read], unread, [read, unread]],
  ['there and back', [read, other, unread], { ...read!, id: '7' }, [read, other]],
  ['a deletion', [other, read], remove, [other, read, remove]],
])('queues %s', (_, queue, action, expected) => {
  expect(withAction(queue as QueuedAction[], action as QueuedAction)).toEqual(expected)
})
