// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import { PASSWORD, SIGN_IN, startClient, type Fields } from './client'

const { get, post, control, signIn } = await startClient()
beforeEach(() => control('POST', '/reset', { scene: 'live' }))

const ROWAN = 'rowan@example.com'
const reload = (a: string) => post(SIGN_IN, { a, game: 40 })

it('signs members in, and signs out only one device', async () => {
  const [phone, tablet] = [await signIn('rowan'), await signIn('rowan')]
  expect((await reload(phone)).teams).toMatchObject([{ id: '1501', name: 'Fairway Foxes' }])
  expect(await post(SIGN_IN, { a: phone, action: 'logout' })).toMatchObject({ message: expect.any(String) })
  expect((await reload(phone)).error).toBe('Login Failure')
  expect((await reload(tablet)).member.id).toBe(5001)
})

it.each<[string, Fields]>([
  ['a wrong password', { email: ROWAN, password: 'birdie19' }],
  ['an unknown address', { email: 'nobody@example.com', password: PASSWORD }],
  ['no password', { email: ROWAN }],
  ['an unknown token', { a: 'tk9' }],
  ['nothing at all', {}],
])('refuses to sign in with %s', async (_, fields) => {
  expect(await post(SIGN_IN, fields)).toEqual({ current: expect.any(String), error: 'Login Failure' })
})

it('ends a short-lived token after ten requests', async () => {
  const token = await signIn('expired')
  for (let request = 0; request < 10; request++) expect((await reload(token)).member).toBeDefined()
  expect((await reload(token)).error).toBe('Login Failure')
})

it('sends a forgotten password only for the right security answer', async () => {
  const { id, question } = await post('/myaccount/recover', { action: 'hint', email: ROWAN })
  expect(question).toBe("What was your first pet's name?")
  const answer = (answer: string) => post('/myaccount/recover', { action: 'answer', answer, rpmemberid: id })
  expect(await answer('Rex')).not.toHaveProperty('password')
  expect((await answer('pebbles ')).password).toBe(PASSWORD)
  expect((await post('/myaccount/recover', { action: 'hint', email: 'x@example.com' })).error).toContain(
    'could not verify',
  )
})

it.each<[string, Fields, object]>([
  [
    'the right password',
    { email: ROWAN, password: PASSWORD },
    { member: { id: 5001, auth: expect.any(String) } },
  ],
  ['a wrong one', { email: ROWAN, password: 'wrong1' }, { error: expect.stringContaining('password') }],
  ['none', { email: ROWAN }, { error: 'A password is required for this account.' }],
  [
    'a malformed address',
    { email: 'rowan@', password: PASSWORD },
    { error: expect.stringContaining('email') },
  ],
])('checks an account with %s', async (_, fields, reply) => {
  expect(await post('/javascript/checkauth.cgi', fields)).toMatchObject(reply)
})

it('accepts an unknown e-mail address as that of a new member', async () => {
  const reply = await post('/javascript/checkauth.cgi', { email: 'newcomer@example.com', password: PASSWORD })
  expect(Object.keys(reply)).toEqual(['current'])
})

it("checks a password against the signed-in member's own", async () => {
  const a = await signIn('rowan')
  const verify = (email: string, password: string) =>
    post('/javascript/checkauth.cgi', { a, action: 'verify', email, password })
  expect((await verify(ROWAN, PASSWORD)).member.id).toBe(5001)
  expect((await verify(ROWAN, 'birdie19')).error).toBe('Invalid password provided.')
  expect((await verify('three@example.com', PASSWORD)).error).toBe('Invalid password provided.')
})

const ACCOUNT = '/scripts/myaccount.cgi'
const change = (authid: string, fields: Fields) =>
  post(ACCOUNT, { a: authid, authid, action: 'update', ...fields })

it('saves either all changes of a request or none', async () => {
  const token = await signIn('rowan')
  const saved = await change(token, { city: 'Pellwick', homephone: '5550100999' })
  expect(saved).toMatchObject({
    confirmation: expect.any(String),
    member: { address: { city: 'Pellwick', homephone: '5550100999', state: 'TX' } },
  })
  const refused: [Fields, string][] = [
    [{ city: 'Thornabel', postalcode: 'none' }, 'postal'],
    [{ city: 'Thornabel', password: 'eagle18', oldpass: 'wrong1' }, 'original'],
    [{ city: 'Thornabel', email: 'three@example.com', oldpass: PASSWORD }, 'email'],
    [{ city: 'Thornabel', firstname: '' }, 'first name'],
  ]
  for (const [fields, word] of refused) {
    expect([(await change(token, fields)).error].flat().join()).toContain(word)
    expect((await reload(token)).member.address.city).toBe('Pellwick')
  }
})

it('deletes an account and leaves its teams in the game', async () => {
  const token = await signIn('leaver')
  expect((await change(token, { active: 'N', oldpass: 'wrong1' })).error).toContain('original')
  // Send the same request twice, as the app does if the first reply was lost.
  for (const _ of ['first', 'again']) {
    expect((await change(token, { active: 'N', oldpass: PASSWORD })).error).toBe('Not logged in.')
  }
  expect((await reload(token)).error).toBe('Login Failure')
  const address = { email: 'leaver@example.com', password: PASSWORD }
  expect((await post(SIGN_IN, address)).error).toBe('Login Failure')
  expect((await post('/javascript/checkauth.cgi', address)).member).toBeUndefined()
  expect((await get(ACCOUNT, { authid: token })).error).toBe('Access denied.')
  const { standings } = await get('/golf/razevivez/team/1543/standings', { a: await signIn('premium') })
  expect(standings.teams).toContainEqual(expect.objectContaining({ id: '1546' }))
})

const newcomer = {
  firstname: 'Nia',
  lastname: 'Comer',
  email: 'newcomer@example.com',
  password: 'eagle18',
  passhintquestion: 'Which street?',
  passhintanswer: 'Heron Lane',
  optin: 'Y',
}

it('creates only one account for each transaction number', async () => {
  const { transaction } = await get('/javascript/transaction.cgi')
  const first = await post('/myaccount/register', { ...newcomer, transaction })
  expect(first).toMatchObject({
    member: { firstname: 'Nia', messages: { qor: 'Y' }, trades: 0 },
    sale: { confirmation: expect.stringMatching(/^\d+-\d+$/) },
  })
  expect((await reload(first.member.token)).teams).toEqual([])
  const again = await post('/myaccount/register', { ...newcomer, transaction })
  expect([again.member.id, again.sale.id]).toEqual([first.member.id, first.sale.id])
  const other = await post('/myaccount/register', { ...newcomer, email: 'other@example.com', transaction })
  expect(other.member.email).toBe('other@example.com')
  expect((await post('/myaccount/register', newcomer)).error).toEqual([
    { name: 'email', content: 'This email is already registered.' },
  ])
})

it('keeps members signed in after a restart, unless they were signed out on all devices', async () => {
  const token = await signIn('rowan')
  await control('POST', '/reset', { scene: 'live' })
  expect((await reload(token)).member.id).toBe(5001)
  await control('POST', '/reset', { scene: 'live' })
  await control('POST', '/token', { member: 5001 })
  expect((await reload(token)).error).toBe('Login Failure')
})

it('refuses the token of a former member after a restart, even if a new one has the same id', async () => {
  const before = await post('/myaccount/register', { ...newcomer, optin: 'true' })
  expect(before.member.messages.qor).toBe('Y')
  await control('POST', '/reset', { scene: 'live' })
  const after = await post('/myaccount/register', { ...newcomer, email: 'next@example.com' })
  expect(after.member.id).toBe(before.member.id)
  expect((await reload(before.member.token)).error).toBe('Login Failure')
})

it("shows a member's new name to other teams", async () => {
  await change(await signIn('rowan'), { firstname: 'Rowena' })
  const a = await signIn('topten')
  const { teams } = await get('/golf/razevivez/team/1524/messages/new', { a })
  expect(teams).toContainEqual({ id: '1501', name: 'Fairway Foxes', owner: 'Rowena Pike' })
  const { standings } = await get('/golf/razevivez/team/1524/standings', { a })
  expect(standings.teams).toContainEqual(expect.objectContaining({ id: '1501', first: 'Rowena' }))
})
