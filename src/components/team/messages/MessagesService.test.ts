/*
 * Tests the message service against a simulated game server that records the requests it gets.
 * Each test signs in, selects a team and then compares lists, totals or the number of requests.
 * Between them they cover pages, reloading, changes queued offline, the event for new messages,
 * late replies and sign-out. The server and the `changed` spy are renewed before each test, so
 * both counts start at zero.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { startGameServer } from '../../../../tests/gameServer'
import { useMessagesService } from './MessagesService'

let server: ReturnType<typeof startGameServer>
const changed = vi.fn()
/**
 * The fields of each message request so far, in order of sending; the length tells how often the
 * server was asked.
 */
const asked = () => server.sent.filter(({ path }) => path.includes('/messages')).map(({ fields }) => fields)
/**
 * An id can be a number or a string, so ids are compared as numbers.
 */
const ids = (messages: { id: unknown }[]) => messages.map(({ id }) => Number(id))

async function signIn(email: string, team: string) {
  const login = useLoginService()
  await useGameService().load()
  await login.login({ email: `${email}@example.com`, password: 'birdie18' })
  // `findByTeam` isn't told a team, so the one selected here decides whose messages a test gets.
  login.setTeam(team)
  return useMessagesService()
}

/** Stores actions in a team's queue, as if the member had done them offline. */
const wait = (team: string, queue: object[]) =>
  useCacheService().set(openStore('messages'), `/messages/${team}/queue`, queue)

beforeEach(() => {
  server = startGameServer()
  changed.mockReset()
  listen('event:newMessages', changed)
})

it('loads all pages with one request, even for several callers', async () => {
  const { findByTeam, getPageCount, getTotalPages } = await signIn('rowan', '1501')
  // Both calls start before a reply can arrive, so they have to share one request. Pages count
  // from 0: page 1 holds the messages 20 to 39 of the list.
  const [second, first] = await Promise.all([findByTeam(1), findByTeam()])
  const all = await findByTeam('2', 0)
  expect(all).toHaveLength(45)
  expect([ids(first), ids(second)]).toEqual([ids(all).slice(0, 20), ids(all).slice(20, 40)])
  // 45 messages make pages of 20, 20 and 5, so page 2 is the last of three.
  expect(await findByTeam(2)).toHaveLength(5)
  expect([getPageCount(), getTotalPages()]).toEqual([2, 3])
  expect(asked()).toHaveLength(1)
})

it.each([
  ['messages', 1],
  ['unread messages', 0],
])('loads the list again when the server counts more %s', async (_, added) => {
  const { findByTeam, setTotals, getTotals } = await signIn('rowan', '1501')
  await findByTeam()
  const { total, unread } = getTotals()!
  // In the second case the total stays the same, so the unread count alone must cause the reload.
  setTotals({ total: String(total + added), unread: String(unread + 1) })
  await findByTeam(0, 0)
  // The first load is entry 0, so entry 1 exists only if the list was requested again.
  expect(asked()[1]).toMatchObject({ _: expect.any(String) })
})

it('shows changes that the member made offline, and counts each message once', async () => {
  const { findByTeam, getTotals } = await signIn('rowan', '1501')
  const messages = await findByTeam()
  const before = getTotals()!
  const [unread, other] = messages.filter(({ read }) => read === 'N')
  const read = messages.find(({ read }) => read === 'Y')!
  // The first two entries concern the same message, although one may hold its id as a number and
  // the other as a string.
  wait('1501', [
    { id: unread!.id, action: 'read' },
    { id: String(unread!.id), action: 'remove' },
    { id: other!.id, action: 'read' },
    { id: read.id, action: 'unread' },
  ])
  // The removed message takes 1 from both counts, although it was also marked as read. Of the
  // other two, one becomes read and one unread, which cancels out: -1 - 1 + 1 = -1 unread.
  expect(getTotals()).toEqual({ total: before.total - 1, unread: before.unread - 1 })
  const after = await findByTeam()
  expect(ids(after)).not.toContain(Number(unread!.id))
  expect(after.find(({ id }) => id === read.id)!.read).toBe('N')
})

it('reports changes of unread messages, but only for the selected team', async () => {
  const { setTotals, updateTotals, getUnread } = await signIn('three', '1502')
  const teams = useLoginService()
    .getMember()!
    .teams!.map(({ id }) => String(id))
  useLoginService().setTeam(teams[0])
  setTotals({ total: 9, unread: 4 })
  setTotals({ total: '10', unread: '4' })
  setTotals({ unread: 1 })
  // Only one of the three calls is reported: the string "4" equals the 4 already held, and totals
  // without `total` are ignored, so 4 remains.
  expect([changed.mock.calls.length, getUnread()]).toEqual([1, 4])
  await updateTotals(teams[1])
  expect([changed.mock.calls.length, getUnread()]).toEqual([1, 4])
})

it('marks an opened message as read, and shows it again offline', async () => {
  const { findByTeam, findMessage, getUnread } = await signIn('rowan', '1501')
  const { id } = (await findByTeam()).find(({ read }) => read === 'N')!
  const before = getUnread()
  expect(await findMessage(id)).toMatchObject({ id, content: expect.any(String) })
  expect(getUnread()).toBe(before - 1)
  expect((await findByTeam()).find((message) => message.id === id)!.read).toBe('Y')
  useSettingsService().setOnline(false)
  expect(await findMessage(id)).toMatchObject({ id })
  // Message 1 wasn't opened before the connection went, so there is no copy to show.
  await expect(findMessage(1)).rejects.toThrow('Message not found.')
})

it('keeps the right counts if a reply is older than the last change', async () => {
  const { findByTeam, findMessage, remove, getTotals } = await signIn('rowan', '1501')
  const [first, second] = (await findByTeam()).filter(({ read }) => read === 'N')
  const { total, unread } = getTotals()!
  const release = server.holdReplies(`/messages/${first!.id}`)
  const found = findMessage(first!.id)
  // The list was request 1 and this message is request 2. Waiting for it makes sure that it left
  // before the removal below.
  await vi.waitFor(() => expect(asked()).toHaveLength(2))
  await remove(second!.id)
  release()
  await found
  // The removal takes 1 from both counts and the opened message 1 more from the unread ones. The
  // late reply must not bring the removed message back into the counts.
  expect(getTotals()).toEqual({ total: total - 1, unread: unread - 2 })
})

it('has no messages without a league, and forgets everything at sign-out', async () => {
  const { findByTeam, getTotals, hasExpired } = await signIn('rowan', '1501')
  // This error stands for an empty list. Another one, such as "Access denied." below, must reach
  // the caller.
  server.replies['/messages/'] = { error: 'Your team has not yet been assigned to a league.' }
  expect(await findByTeam()).toEqual([])
  expect(getTotals()).toEqual({ total: 0, unread: 0 })
  server.replies['/messages/'] = { error: 'Access denied.' }
  await expect(findByTeam(0, true)).rejects.toThrow('Access denied.')
  useLoginService().logout()
  expect(getTotals()).toBeUndefined()
  expect(hasExpired()).toBe(false)
  // The copy in the browser's storage has to go as well, not only the list in memory.
  expect(localStorage.getItem('qor/messages//messages/1501/page')).toBeNull()
  await expect(findByTeam()).rejects.toThrow('Not logged in.')
})
