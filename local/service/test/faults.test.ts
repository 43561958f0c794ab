// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import { startClient, type Fields } from './client'

const { get, post, control, signIn } = await startClient()
beforeEach(() => control('POST', '/reset', { scene: 'live' }))

/**
 * A fault applies to one request unless `input` says otherwise, because `input` is spread last.
 * Tests that need another kind of limit call the control directly.
 */
const fault = (input: object) => control('POST', '/fault', { times: 1, ...input })
const TRANSACTION = '/javascript/transaction.cgi'
const LIVE = '/javascript/livestats.cgi'

const ACCOUNT = '/scripts/myaccount.cgi'

// The columns are the kind of fault, its settings, the city stored afterwards and the reply.
// "drop" and "lost" look the same to the app, but only after "lost" has the address changed. With
// `beside`, the change is likewise made although the reply is spoiled.
it.each<[string, object, 'Marrowby' | 'Pellwick', unknown]>([
  ['drop', {}, 'Marrowby', 'no reply'],
  ['status', { value: 503 }, 'Marrowby', { error: expect.any(String) }],
  [
    'error',
    { value: ['Try', 'later'] },
    'Marrowby',
    { current: expect.any(String), error: ['Try', 'later'] },
  ],
  ['lost', {}, 'Pellwick', 'no reply'],
  ['empty', { beside: true }, 'Pellwick', ''],
  [
    'error',
    { value: 'Try later.', beside: true },
    'Pellwick',
    expect.objectContaining({ error: 'Try later.' }),
  ],
])(
  'a change of address during the fault "%s" with %o leaves the member in %s',
  async (kind, more, city, answered) => {
    // Signing in comes before the fault, so the member already has a token when the request fails.
    const authid = await signIn('rowan')
    await fault({ path: ACCOUNT, method: 'POST', kind, ...more })
    // A broken connection makes `fetch` reject. Turning that into a text lets it be compared like
    // any other reply.
    const reply = await post(ACCOUNT, { authid, city: 'Pellwick' }).catch(() => 'no reply')
    expect(reply).toEqual(answered)
    // The fault was for a single POST, so this GET gets the true address.
    expect((await get(ACCOUNT, { authid })).member.address.city).toBe(city)
  },
)

it('can reply to two requests in reverse order', async () => {
  await control('POST', '/fault', { path: TRANSACTION, kind: 'reorder' })
  const arrived: string[] = []
  const ask = (name: string) => get(TRANSACTION, { name }).then(() => arrived.push(name))
  // Not awaited, because this reply arrives only after the second one. Waiting here would never
  // end.
  const first = ask('first')
  // Wait until the service has received the first request, so that the second one can't overtake it.
  await expect.poll(async () => (await control('GET', '/log')).length).toBe(1)
  await Promise.all([first, ask('second')])
  expect(arrived).toEqual(['second', 'first'])
})

it('can delay a reply until the fault is ended', async () => {
  await control('POST', '/fault', { path: TRANSACTION, kind: 'hold' })
  const held = get(TRANSACTION)
  // The timer resolves with its third argument. If the reply were not held back, it would normally
  // arrive within the 100 ms and win the race.
  const early = await Promise.race([held, new Promise((done) => setTimeout(done, 100, 'nothing yet'))])
  expect(early).toBe('nothing yet')
  // Ending the fault releases the request that is already waiting, and later requests are answered
  // at once.
  await control('DELETE', '/fault', { path: TRANSACTION })
  expect((await held).transaction).toBeDefined()
  expect((await get(TRANSACTION)).transaction).toBeDefined()
})

it('applies a fault to as many requests as asked, and only to those that match', async () => {
  // The pattern covers the query as well as the path, so only requests with an event match.
  // Signing in and asking without an event don't use up the one time; the first request for 7012
  // does, and the second gets a normal reply.
  await fault({ path: `${LIVE}?*event=*`, kind: 'error', value: 'No such event.' })
  const a = await signIn('rowan')
  const live = (fields: Fields) => get(LIVE, { a, game: 40, team: '1501', week: 12, ...fields })
  expect((await live({})).error).toBeUndefined()
  expect((await live({ event: '7012' })).error).toBe('No such event.')
  expect((await live({ event: '7012' })).error).toBeUndefined()
})

it('can change the format of a reply without changing its content', async () => {
  const a = await signIn('rowan')
  const reload = async (kind?: string, value?: unknown) => {
    if (kind) await fault({ path: '/scripts/authenticate.cgi', kind, value })
    // `current` is left out so that replies to separate requests can be compared as a whole.
    const { current: _, ...reply } = await post('/scripts/authenticate.cgi', { a })
    return reply
  }
  const plain = await reload()
  const [team] = plain.teams
  // "bare" sends a list with one entry as the entry itself. This works as a test because the
  // member has a single team.
  expect((await reload('bare')).teams).toEqual(team)
  expect((await reload('texts')).member).toMatchObject({ id: '5001', trades: '3' })
  // Of this team's fields, only the two ids turn into numbers. The spread requires all others to
  // stay as they were.
  expect((await reload('numbers')).teams).toEqual([{ ...team, id: 1501, leagueid: 701 }])
  // A name removes a whole field, and a dotted name removes one inside it. Without the teams, only
  // the member is left, minus the trades.
  expect(await reload('without', ['teams', 'member.trades'])).toEqual({
    member: Object.fromEntries(Object.entries(plain.member).filter(([name]) => name !== 'trades')),
  })
})

it('can send old replies: the previous one, or the one from a week ago', async () => {
  const live = () => get(LIVE, { a, game: 40, team: '1501', week: 12 })
  const a = await signIn('rowan')
  const { current: _, ...before } = await live()
  await control('POST', '/play', { step: 'end' })
  // Without a value, the fault repeats the reply given before the tournament was played to its
  // end. It is used up after one request, so the next reply has new scores.
  await fault({ path: LIVE, kind: 'stale' })
  expect(await live()).toMatchObject(before)
  expect((await live()).player).not.toEqual(before.player)

  const game = () => get('/scripts/registerform.cgi', { game: 40 })
  await fault({ path: '/scripts/registerform.cgi', kind: 'stale', value: 'week' })
  expect((await game()).game.scoring.PERIOD).toBe('11')
  expect((await game()).game.scoring.PERIOD).toBe('12')
})
