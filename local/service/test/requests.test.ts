// @vitest-environment node
import { expect, it } from 'vitest'
import { PASSWORD, SIGN_IN, startClient } from './client'

/**
 * All tests below share this one service, so the log that a later test reads can also hold
 * requests of earlier ones.
 */
const season = await startClient()
const FORM = 'application/x-www-form-urlencoded; charset=UTF-8'

// In "%zz" no hex digits follow the percent sign. "%ff" is well formed, but the byte 0xff never
// occurs in UTF-8, so decoding fails only afterwards. Rows without a `type` are sent as `FORM`.
it.each([
  ['a broken escape', '/scripts/registerform.cgi?game=%zz', {}, 400],
  ['a broken escape in the path', '/golf/%ff/', {}, 400],
  ['an unknown address', '/scripts/other.cgi?l=json', {}, 404],
  ['an unknown form', '/scripts/other.cgi', { method: 'POST', body: 'a=1' }, 404],
  ['another body than a form', SIGN_IN, { method: 'POST', body: '<xml/>', type: 'text/xml' }, 415],
  ['text that is not UTF-8', SIGN_IN, { method: 'POST', body: Buffer.from([0x61, 0x3d, 0xff]) }, 400],
  [
    'broken JSON',
    '/deploy/channels/production/check-device',
    { method: 'POST', body: '{', type: 'application/json' },
    400,
  ],
  ['more than a form can hold', SIGN_IN, { method: 'POST', body: `a=${'x'.repeat(2_000_000)}` }, 413],
])(
  'answers %s with a readable error',
  async (_, path, { type = FORM, ...init }: RequestInit & { type?: string }, status) => {
    const reply = await fetch(`${season.url}${path}`, { ...init, headers: { 'Content-Type': type } })
    expect(reply.status).toBe(status)
    expect(reply.headers.get('Access-Control-Allow-Origin')).toBe('*')
    // `toEqual` also fails on additional fields, so an error reply can't carry a stack trace, for
    // example.
    expect(await reply.json()).toEqual({ current: expect.any(String), error: expect.any(String) })
  },
)

it('refuses unknown names, even those that every JavaScript object has', async () => {
  // A plain object inherits `constructor`, so a lookup such as `table[name]` would find a function
  // instead of undefined.
  expect((await fetch(`${season.url}/golf/images/playerphotos/7/constructor/33010.jpg`)).status).toBe(404)
  const reply = await season.post('/deploy/channels/constructor/check-device', {})
  expect(reply.error).toEqual({ message: 'Unknown channel' })
  expect(await season.control('POST', '/publish', { kind: 'constructor' })).toHaveProperty('problem')
})

it('accepts requests from pages of another origin', async () => {
  // Browsers send this preflight by themselves before a cross-origin POST of JSON. Node's `fetch`
  // doesn't, so the test sends it.
  const reply = await fetch(`${season.url}/deploy/channels/production/check-device`, {
    method: 'OPTIONS',
    headers: { 'Access-Control-Request-Headers': 'content-type' },
  })
  expect(reply.ok).toBe(true)
  expect(reply.headers.get('Access-Control-Allow-Headers')).toBe('content-type')
})

it('never writes tokens, passwords or card numbers to the log', async () => {
  // The token then travels in a path, a query, a field with another name, the middle of a text and
  // a form.
  const token = await season.signIn('rowan')
  await season.get(`/myaccount/40-5001-${token}.xml`, { game: 40, a: token })
  await season.get('/scripts/myaccount.cgi', { authid: token })
  await season.post('/myaccount/recover', { action: 'answer', answer: 'Pebbles', rpmemberid: 5001 })
  await season.post('/scripts/contactus.cgi', { message: `My page is ${season.url}/mobile/?a=${token}` })
  await season.post('/golf/razevivez/team/1501/upgrade/confirm', {
    a: token,
    creditcardnumber: '4000000000000002',
    addon: 14,
  })
  const log = JSON.stringify(await season.control('GET', '/log'))
  for (const secret of [token, PASSWORD, 'Pebbles', '4000000000000002']) expect(log).not.toContain(secret)
  // Without this, an empty log would pass too. The member's id may be logged, unlike the secrets.
  expect(log).toContain('"member":5001')
})

it("accepts commands only as JSON, so that web pages can't send them", async () => {
  const before = await season.control('GET', '/state')
  // For a string body without a declared type, `fetch` sends text/plain, which pages may post to
  // other origins without a preflight.
  const reply = await fetch(`${season.controls}/scene`, { method: 'POST', body: '{"scene":"flex"}' })
  expect(reply.status).toBe(415)
  expect(reply.headers.get('Access-Control-Allow-Origin')).toBeNull()
  // The status alone wouldn't show that the scene stayed the same.
  expect((await season.control('GET', '/state')).scene).toBe(before.scene)
})
