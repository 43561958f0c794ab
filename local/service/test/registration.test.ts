// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import { SIGN_IN, startClient, type Fields } from './client'

const season = await startClient('trading')
const { get, post, control, signIn } = season

// Sign-ups add members, teams and sales, so each test needs a fresh scene. Otherwise the
// newcomer's address would already be known.
beforeEach(() => control('POST', '/reset', { scene: 'trading' }))

/**
 * The fields come after `game`, so a test can replace it.
 */
const register = (fields: Fields) => post('/golf/razevivez/register/confirm/', { game: 40, ...fields })
const card = { creditcardnumber: '4111111111111111', creditcardexp: '1230', creditcardverif: '111' }
const newcomer = {
  email: 'newcomer@example.com',
  password: 'sandwedge',
  firstname: 'Nell',
  lastname: 'Comer',
  passhintquestion: 'First car?',
  passhintanswer: 'Red',
  state: 'TX',
  country: 'US',
}
const team = { teamname: 'Chip Happens', numTrades: '' }

/**
 * Signs in with the password and not with a token, which shows whether the account exists at all.
 */
const signInAsNewcomer = () => post(SIGN_IN, { email: newcomer.email, password: newcomer.password })

it('creates an account and a team, and saves its first lineup at no cost', async () => {
  const fields = {
    ...newcomer,
    ...team,
    package: 100070,
    promo_code: 'SPRING10',
    ...card,
    transaction: 50000001,
  }
  const { member, sale, team: added } = await register(fields)
  // The package costs 19.95, so the code has taken off 10.00.
  expect(sale).toMatchObject({ total: '9.95', promo: 'SPRING10', teamid: added.id })
  expect(added).toMatchObject({ name: 'Chip Happens', code: 'C', tradecerts: 2 })

  // The reply was lost, so the app sends the same form again. The visitor has no token yet.
  const again = await register(fields)
  // The transaction number alone ties the second form to the first, and it must yield the same
  // sale and team. Otherwise the visitor would be refused for an address that is now known, or pay
  // twice.
  expect([again.sale.id, again.team.id]).toEqual([sale.id, added.id])

  const a = member.token
  const mine = `/golf/razevivez/team/${added.id}`
  expect((await get(`${mine}/mock`, { a })).error).toBe('No roster.')
  const { teams: others } = await get(`${mine}/messages/new`, { a })
  // The new team is also looked up from the other side: the owner of another team must find it
  // among those that can be written to.
  const neighbour = await get(`/golf/razevivez/team/1601/messages/new`, { a: await signIn('three') })
  expect(others.length).toBeGreaterThan(20)
  expect(neighbour.teams).toContainEqual({ id: added.id, name: 'Chip Happens', owner: 'Nell Comer' })

  const lineup = { B1: 33010, B2: 33017, B3: 33024, B4: 33041, B5: 33066, B6: 33102 }
  const saved = await post('/scripts/finished.cgi', {
    a,
    team: added.id,
    saleid: sale.id,
    type: 'register',
    ...lineup,
  })
  // The roster must come back in the order B1 to B6, since the golfers are compared by position.
  // The ids are converted because the lineup above has numbers.
  expect(saved.team.roster.map((slot: { player: { id: string } }) => Number(slot.player.id))).toEqual(
    Object.values(lineup),
  )
  const reload = await post(SIGN_IN, { a })
  // The newcomer had no prepaid trades and needed none for the six golfers. The single team shows
  // that the repeated form added no second one.
  expect(reload.member.trades).toBe(0)
  expect(reload.teams).toHaveLength(1)
})

it.each([
  ['Complete', 100070, '29.95'],
  ['Starter', 100069, '19.95'],
  ['Basic', 100068, '10.00'],
])('sells Benchsafe with a new %s team', async (_, product, total) => {
  const a = await signIn('noteam')
  // Benchsafe adds 10.00 to each package: 19.95 becomes 29.95, 9.95 becomes 19.95, and the free
  // Basic team costs 10.00.
  const { sale, team: added } = await register({ a, ...team, package: product, addon: 14, ...card })
  expect([sale.total, added.protected]).toEqual([total, 'Y'])
})

it("keeps the payment if only the team's name was refused", async () => {
  const a = await signIn('noteam')
  const fields = { a, package: 100070, ...card, transaction: 50000002 }
  // The reply holds an error and a sale together: the card was charged, but there is no team yet.
  const refused = await register({ ...fields, teamname: 'Free Beer' })
  expect(refused.error).toContain('Free Beer')
  expect(refused.team).toBeUndefined()
  // A card with 222 is declined elsewhere, so success here proves that it was not charged again.
  // The payment is found by the transaction number, which must stay the same.
  const { sale, team: added } = await register({ ...fields, teamname: 'Root Beer', creditcardverif: 222 })
  expect(sale.id).toBe(refused.sale.id)
  expect(added).toMatchObject({ name: 'Root Beer', code: 'C' })
  expect((await post(SIGN_IN, { a })).teams).toHaveLength(1)
})

it("creates one team for a purchase in a phone's store, even with a new transaction number", async () => {
  const a = await signIn('noteam')
  const sold = { R100070: '19.95|GPA.9', payment: 'appstore', source: 'Google' }
  const first = await register({ a, ...team, package: 100070, ...sold, transaction: 50000004 })
  // Registration is closed in between, so the second reply can come only from the purchase already
  // known by GPA.9, not from a new sign-up.
  await control('POST', '/scene', { registration: false })
  const again = await register({ a, ...team, package: 100070, ...sold, transaction: 50000005 })
  expect([again.sale.id, again.team.id]).toEqual([first.sale.id, first.team.id])
  expect((await post(SIGN_IN, { a })).teams).toHaveLength(1)
})

it.each<[string, string, Fields, string]>([
  ['a member at the limit', 'basic', { package: 100069, ...card }, 'up to 4'],
  ['a second Basic team', 'three', { package: 100068 }, 'Basic'],
  ['a paid package in a barred state', 'blocked', { package: 100070, ...card }, 'where you live'],
  ['an unserved country', 'rowan', { package: 100068, country: 'FR' }, 'country'],
  ['a package that is not on sale', 'rich', { package: 100071 }, 'package'],
  ['a short name', 'rowan', { package: 100068, teamname: '-' }, 'name'],
  ['a declined card', 'rowan', { package: 100070, ...card, creditcardverif: 222 }, 'declined'],
])('refuses %s', async (_, user, fields, text) => {
  const a = await signIn(user)
  // `current` is set aside here and below, so that the comparison covers the member's own data.
  const { current: _before, ...before } = await post(SIGN_IN, { a })
  // The row's fields come last and can replace the valid name, as the row with the name "-" does.
  const reply = await register({ a, ...team, ...fields, transaction: 50000003 })
  expect(String(reply.error)).toContain(text)
  const { current: _after, ...after } = await post(SIGN_IN, { a })
  expect(after).toEqual(before)
})

it('creates no account if the sign-up is refused or the e-mail address is known', async () => {
  // The form is fine except for the card, so the failed sign-in below shows that the account is
  // not created before the payment succeeds.
  await register({ ...newcomer, ...team, package: 100070, ...card, creditcardverif: 222 })
  expect((await signInAsNewcomer()).error).toBe('Login Failure')
  // The address belongs to rowan but the password is the newcomer's, so the sign-up must not be
  // added to that account.
  const taken = await register({ ...newcomer, ...team, package: 100068, email: 'rowan@example.com' })
  expect(taken.error).toContain('password')
  await control('POST', '/scene', { registration: false })
  expect((await register({ ...newcomer, ...team, package: 100068 })).error).toBe('Registration is closed.')
  expect((await signInAsNewcomer()).error).toBe('Login Failure')
})

it('leaves a new team without a league while all are full', async () => {
  await control('POST', '/scene', { leaguesFull: true })
  // A full season does not stop the sign-up. The team exists without a `leagueid`, and its message
  // board explains why it is empty.
  const { member, team: added } = await register({ ...newcomer, ...team, package: 100068 })
  expect(added.leagueid).toBeUndefined()
  const board = await get(`/golf/razevivez/team/${added.id}/messages/`, { a: member.token })
  expect(board.error).toContain('not been assigned')
})

it('adds waiting teams to a league as soon as one has room', async () => {
  await control('POST', '/scene', { leaguesFull: true })
  const { member } = await register({ ...newcomer, ...team, package: 100068 })
  // The team must be created while the leagues are full. After this change, a sign-in is all it
  // takes to find it in a league.
  await control('POST', '/scene', { leaguesFull: false })
  expect((await post(SIGN_IN, { a: member.token })).teams[0].leagueid).toBeDefined()
})

it('lets a new team play in the current period if it could still pick golfers', async () => {
  await control('POST', '/scene', { scene: 'flex' })
  const { member, team: added } = await register({ ...newcomer, ...team, package: 100070, ...card })
  const golfers = (await get('/golf/razevivez/player/', { limit: 0 })).player
  // A total of "-" marks golfers without a score, who can still be picked. Six salaries below 16
  // add up to less than 96, which keeps the lineup under the cap of 100.
  const field = golfers.filter(
    ({ total, salary }: { total: unknown; salary: number }) => total === '-' && salary < 16,
  )
  // The indexes 0 to 5 become the slots B1 to B6, each with a different golfer from the list.
  const lineup = Object.fromEntries([0, 1, 2, 3, 4, 5].map((slot) => [`B${slot + 1}`, field[slot].id]))
  const saved = await post('/scripts/finished.cgi', {
    a: member.token,
    team: added.id,
    type: 'register',
    ...lineup,
  })
  expect(saved.error).toBeUndefined()
  // The round is played after the lineup was saved, so the numeric total below comes from the
  // golfers just picked. The team has no opponent in this week, hence the single entry.
  await control('POST', '/play', { step: 'round' })
  const { boxscore } = await get(`/golf/razevivez/team/${added.id}/boxscore`, { a: member.token })
  expect(boxscore).toMatchObject({ week: 12, team: [{ id: added.id, total: expect.any(Number) }] })
})
