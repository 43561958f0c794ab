// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import { startClient, type Fields } from './client'

const season = await startClient()
const { get, post, signIn } = season

// Reading, deleting and sending messages all change the counts, so each test needs the scene's own
// messages back.
beforeEach(() => season.control('POST', '/reset', { scene: 'live' }))

/** Returns the league messages that a team's owner sees. */
async function board(user: string, team: number) {
  // Every board signs in for itself, so several members can be used side by side in one test.
  const a = await signIn(user)
  const path = `/golf/razevivez/team/${team}/messages/`
  return {
    ask: (rest = '', fields: Fields = {}) => get(path + rest, { a, ...fields }),
    // The action is sent twice, at the end of the path and as a field.
    tell: (action: string, fields: Fields) => post(path + action, { a, action, ...fields }),
  }
}

it('sends the same message counts in all replies', async () => {
  const { ask, tell } = await board('rowan', 1501)
  const { messages, page } = await ask()
  // Counts the unread messages from the list itself, to compare them with the count that the
  // service sends along.
  const unread = messages.filter(({ read }: { read: string }) => read === 'N')
  expect(page).toEqual({ total: 45, unread: 2 })
  expect([messages.length, unread.length]).toEqual([45, 2])

  const { id } = unread[0]
  // Opening a message marks it as read, so the count falls from 2 to 1. Opening it again must not
  // lower it further.
  for (const _ of ['first', 'again']) {
    expect((await ask(id)).page).toEqual({ total: 45, unread: 1 })
  }
  expect((await tell('unread', { id })).page).toEqual({ total: 45, unread: 2 })
  // The message was set back to unread, so deleting it lowers both numbers. Deleting it a second
  // time gives the same reply and no error.
  for (const _ of ['first', 'again']) {
    expect(await tell('delete', { id })).toMatchObject({
      message: expect.any(String),
      page: { total: 44, unread: 1 },
    })
  }
  expect((await ask('', { action: 'count' })).page).toEqual({ total: 44, unread: 1 })
  expect((await ask(id)).error).toContain('not found')
})

it('delivers a message once, only to the chosen teams', async () => {
  const { tell } = await board('rowan', 1501)
  const boards = await Promise.all([board('poor', 1517), board('exact', 1518), board('rich', 1519)])
  // Both requests carry the same transaction number, which marks the second as a repeat. Team 1519
  // is not among the receivers and must get nothing.
  const fields = {
    subject: 'Hi',
    message: 'a < b\r\n<img src=x onerror=alert(1)>',
    rteamid: ['1517', '1518'],
    transaction: 60000001,
  }
  await tell('email', fields)
  await tell('email', fields)
  const pages = await Promise.all(boards.map(async ({ ask }) => (await ask()).page))
  expect(pages).toEqual([
    { total: 1, unread: 1 },
    { total: 1, unread: 1 },
    { total: 0, unread: 0 },
  ])
  const [{ id, from }] = (await boards[0].ask()).messages
  expect(from).toBe('Fairway Foxes')
  const { content } = (await boards[0].ask(id)).message
  // The pattern allows no "<" except that of a single "<br>". The line break must become that tag,
  // while the "<" before "b" and the one of the image must both arrive as entities beginning with
  // "&".
  expect(content).toMatch(/^a &[^<]*<br>&[^<]*$/)
})

// Each row spoils one thing in a request that would otherwise be complete. Its fields are spread
// last and so replace the defaults.
it.each<[string, string, number, Fields]>([
  ['a barred member', 'barred', 1525, {}],
  ['an alternative entry', 'basic', 1511, {}],
  ['a team of another league', 'rowan', 1501, { rteamid: ['1517', '1540'] }],
  ['an empty text', 'rowan', 1501, { message: ' ' }],
])('sends no message for %s', async (_, user, team, fields) => {
  const { tell } = await board(user, team)
  const reply = await tell('email', { subject: 'Hi', message: 'Hello', rteamid: 1517, ...fields })
  expect(reply.error).toEqual(expect.any(String))
  // Team 1517 is a receiver in every row, also beside the team of another league. Its empty board
  // shows that a refused message isn't delivered to some of the teams.
  expect((await (await board('poor', 1517)).ask()).page.total).toBe(0)
})
