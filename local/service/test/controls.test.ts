// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import { startClient } from './client'

/**
 * One service runs for all tests of this file, and `startClient` registers its own shutdown with
 * `afterAll`.
 */
const { get, post, control, signIn } = await startClient()
// The tests change members, teams and news on the shared service, so each one has to begin with a
// fresh world. Without this, the results would depend on the order of the tests.
beforeEach(() => control('POST', '/reset', { scene: 'live' }))

// Some rows put a wrong value beside a good one, such as the scene "flex" with bad promos. The
// good half must not be applied either. "constructor" is a name that every plain object inherits,
// so looking up a scene carelessly would find something.
it.each<[string, object]>([
  ['/reset', { scene: 'winter' }],
  ['/scene', { scene: 'flex', promos: 'many' }],
  ['/scene', { scene: 'constructor' }],
  ['/play', { step: 'week' }],
  ['/play', { tournament: '7012', status: 'Lost' }],
  ['/clock', { now: 'noon' }],
  ['/team', { id: '1501', set: { code: 'X' } }],
  ['/team', { id: '1501', set: { code: 'B', color: 'red' } }],
  ['/team', { id: '1501', set: { code: 'B', lineup: ['33010'] } }],
  ['/member', { id: 5001, set: { trades: '7' } }],
  ['/publish', { kind: 'golfer-news', golfer: '1' }],
  ['/fault', { path: '/', kind: 'flood' }],
  ['/token', { member: 1 }],
])('refuses POST %s %o and changes nothing', async (path, input) => {
  // The time is left out because the clock may go on between the two readings. Everything else in
  // the state must stay as it was.
  const { now: _, ...before } = await control('GET', '/state')
  expect(await control('POST', path, input)).toEqual({ problem: expect.any(String) })
  expect(await control('GET', '/state')).toMatchObject(before)
})

it('changes members and teams while the app runs', async () => {
  // The token is fetched before anything is changed and used to the end, so the changes must reach
  // a session that already exists.
  const a = await signIn('rowan')
  await control('POST', '/member', { id: 5001, set: { fantasybucks: 3200, league: 'X' } })
  // The last slot is empty on purpose: a lineup can be set with a gap, but it still has six
  // entries. A list with a single golfer is refused above.
  const lineup = ['33011', '33017', '33024', '33041', '33066', '']
  await control('POST', '/team', { id: '1501', set: { code: 'U', cap: 105, league: '704', lineup } })
  const { member, teams } = await post('/scripts/authenticate.cgi', { a })
  expect(member).toMatchObject({ fantasybucks: 3200, messages: { league: 'X' } })
  // The cap is set as the number 105 but reaches the app as the text "105.0".
  expect(teams).toMatchObject([{ code: 'U', razevivez: '105.0', leagueid: '704' }])
  // The member's history of Fantasy Bucks must still add up to the new balance.
  const history = await get('/myaccount/5001/fantasybucks', { a })
  expect(history.transactions[0].balance).toBe(3200)
  // Must come last, since it ends the token that the requests above depend on.
  await control('POST', '/token', { member: 5001, end: true })
  expect((await post('/scripts/authenticate.cgi', { a })).error).toBe('Login Failure')
})

it('publishes news, messages and announcements that reach the app', async () => {
  const a = await signIn('rowan')
  // `more` is spread last, so a caller can add fields or replace the headline.
  const publish = (kind: string, more = {}) =>
    control('POST', '/publish', { kind, headline: 'Breaking', ...more })
  const counts = () => get('/golf/razevivez/team/1501/messages', { a, action: 'count' })
  const before = (await counts()).page

  await publish('golfer-news', { golfer: '33010' })
  await publish('game-news')
  await publish('message', { team: '1501', content: '<b>Hi</b>' })
  await publish('announcement', { content: ['One', 'Two'] })

  expect((await get('/golf/razevivez/player/news')).news[0]).toMatchObject({
    headline: 'Breaking',
    player: { id: '33010' },
  })
  // The list gives the address of the article as a path, which `get` can request directly on the
  // same service.
  const [article] = (await get('/golf/razevivez/news')).news
  expect((await get(article.url)).title).toBe('Breaking')
  // Four things were published, but only the message may raise the counts, each by exactly one.
  // Comparing with the earlier counts avoids relying on how many messages the scene starts with.
  expect((await counts()).page).toEqual({ total: before.total + 1, unread: before.unread + 1 })
  expect((await post('/scripts/authenticate.cgi', { a })).announcement).toEqual(['One', 'Two'])
  expect((await get('/golf/razevivez/team/1501/mock', { a })).team.announcement).toEqual(['One', 'Two'])
})

it('delivers a push message once, together with its league message', async () => {
  const payload = { message: 'New message from The Birdies', action: '/member/team/1501/messages' }
  await control('POST', '/push', { to: 'phone-1', payload })
  // Asking for another phone must neither show the message nor use it up, or the next line would
  // find nothing.
  expect(await control('GET', '/push?to=phone-2')).toEqual([])
  expect(await control('GET', '/push?to=phone-1')).toEqual([payload])
  // Fetching a push message removes it, so the same question now gives an empty list.
  expect(await control('GET', '/push?to=phone-1')).toEqual([])
  const { messages } = await get('/golf/razevivez/team/1501/messages', { a: await signIn('rowan') })
  expect(messages[0].read).toBe('N')
})

it('replies to a subscription with the settings that were sent', async () => {
  const subscription = { token: 'phone-1', action: 'register', source: 'google', member: 5001 }
  const sent = { notify_message: 'Y', notify_promos: 'N', option_sound: 'N' }
  const { preferences } = await post('/myaccount/subscribe', { ...subscription, ...sent })
  // The flat fields are sorted by prefix: `notify_` goes to the sources and `option_` to the
  // options, with the prefix removed. The outbox below keeps them as they were sent.
  expect(preferences).toEqual({
    active: 'Y',
    sources: [
      { name: 'message', active: 'Y' },
      { name: 'promos', active: 'N' },
    ],
    options: [{ name: 'sound', active: 'N' }],
  })
  expect((await control('GET', '/outbox')).subscriptions).toMatchObject([
    { token: 'phone-1', preferences: sent },
  ])
})
