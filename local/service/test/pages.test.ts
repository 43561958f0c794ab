// @vitest-environment node
import { verify } from 'node:crypto'
import { beforeEach, expect, it } from 'vitest'
import { PASSWORD, startClient } from './client'

const { url, get, post, control, signIn } = await startClient()
// Purchases and new teams from one test must not reach the next, which expects rowan's original
// team and trades.
beforeEach(() => control('POST', '/reset', { scene: 'live' }))

/** Opens a page like a browser, or sends its form. */
async function visit(
  path: string,
  { cookie = '', form }: { cookie?: string; form?: Record<string, string> } = {},
) {
  // Redirects are not followed, so the reply to the form itself is returned, with the cookie it
  // sets. The cookie is cut at the first semicolon, because its attributes must not be sent back
  // to the service.
  const reply = await fetch(`${url}${path}`, {
    method: form ? 'POST' : 'GET',
    headers: { Accept: 'text/html', Cookie: cookie },
    body: form && new URLSearchParams(form),
    redirect: 'manual',
  })
  return { text: await reply.text(), cookie: reply.headers.get('Set-Cookie')?.split(';')[0] }
}

const UPGRADE = '/golf/razevivez/team/1501/upgrade/'

it('knows members whom the app has signed in', async () => {
  const hidden = {
    email: 'rowan@example.com',
    password: PASSWORD,
    game: '40',
    redirect: 'no',
    l: 'popup',
    r: UPGRADE,
  }
  const { cookie } = await visit('/scripts/authenticate.cgi', { form: hidden })
  expect((await visit(UPGRADE, { cookie })).text).toContain('Fairway Foxes')
  // This buys item 14 with the cookie as the only proof of who is asking. The result is then read
  // with a separate token: 3 trades have become 8 and the team is protected.
  await visit(UPGRADE, { cookie, form: { item: '14' } })
  const { member, teams } = await post('/scripts/authenticate.cgi', { a: await signIn('rowan') })
  expect([member.trades, teams[0].protected]).toEqual([8, 'Y'])
})

it('knows members by the token in the address, and shows teams only to their owner', async () => {
  const a = await signIn('rowan')
  // Here the token is a form field and no cookie is sent. The new team must still end up with the
  // member who owns the token.
  await visit('/golf/razevivez/register/', { form: { a, teamname: 'Page Turners' } })
  const { teams } = await post('/scripts/authenticate.cgi', { a })
  expect(teams).toMatchObject([{ id: '1501' }, { name: 'Page Turners', code: 'C' }])
  // First nobody is signed in, then a different member is. Neither may see the name of rowan's
  // team.
  expect((await visit(UPGRADE)).text).not.toContain('Fairway Foxes')
  expect((await visit(`${UPGRADE}?a=${await signIn('three')}`)).text).not.toContain('Fairway Foxes')
})

it('never leads to another web site after a sign-in', async () => {
  // An address that starts with two slashes looks like a path, but browsers read it as another
  // host.
  const form = { email: 'rowan@example.com', password: PASSWORD, l: 'popup', r: '//elsewhere.example/' }
  expect((await visit('/scripts/authenticate.cgi', { form })).text).not.toContain('elsewhere')
})

it('sends a page to browsers and data to the app at the same address', async () => {
  // `visit` asks for `text/html`, and that decides between a page and data.
  expect((await visit(UPGRADE)).text).toContain('<!doctype html>')
  expect((await get(UPGRADE, { a: await signIn('rowan') })).registration).toBeDefined()
})

it.each([
  ['thumb', 80],
  ['small', 160],
])('draws a %s photo of %i pixels', async (size, pixels) => {
  const reply = await fetch(`${url}/golf/images/playerphotos/7/${size}/33010.jpg`)
  const image = Buffer.from(await reply.arrayBuffer())
  expect(reply.headers.get('Content-Type')).toBe('image/png')
  expect(image.subarray(1, 4).toString()).toBe('PNG')
  // In a PNG file the width is at byte 16 and the height at byte 20, both as big-endian 32-bit
  // numbers. The format is PNG even though the address ends in `.jpg`.
  expect([image.readUInt32BE(16), image.readUInt32BE(20)]).toEqual([pixels, pixels])
})

it('offers new page content with a right or a wrong signature', async () => {
  const latest = () => get('/deploy/channels/google/latest')
  // Until a snapshot is chosen, the reply has no address or signature to download and check.
  expect(Object.keys(await latest())).toEqual(['current'])
  const key = await (await fetch(`${url}/deploy/key.pem`)).text()
  for (const [snapshot, isRight] of [
    ['23.09.01', true],
    ['23.09.02', false],
  ] as const) {
    await control('POST', '/scene', { content: snapshot })
    const { url: address, signature, ...rest } = await latest()
    expect(rest).toMatchObject({ snapshot })
    const archive = Buffer.from(await (await fetch(address)).arrayBuffer())
    // The signature covers the bytes of the archive, so these must be used exactly as received.
    // `verify` returns false for a signature that does not match, which the second snapshot is
    // meant to show.
    expect(verify('sha256', archive, key, Buffer.from(signature, 'base64'))).toBe(isRight)
  }
})
