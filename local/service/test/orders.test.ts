// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import { startClient, type Fields } from './client'

/**
 * The tests share one service, so what one of them buys would be there for the next without the
 * reset below.
 */
const season = await startClient('trading')
const { get, post, control } = season

// Returning the promise makes Vitest wait for the reset. The expected sums rely on it: rowan, for
// example, starts each test with 3 trades and 2 certificates on team 1501.
beforeEach(() => control('POST', '/reset', { scene: 'trading' }))

const TRADES = '/scripts/addsaleTrade.cgi'
const LINEUP = '/scripts/finished.cgi'
const PASS = '/seasonpass/register/confirm'
const REGISTER = '/golf/razevivez/register/confirm/'
const upgrade = (team: string) => `/golf/razevivez/team/${team}/upgrade/confirm`
/**
 * This card is accepted as it stands. Tests that need a refusal put another `creditcardverif`, 222
 * or 333, after the spread, because the later value wins.
 */
const card = {
  store: 'Web',
  creditcardnumber: '4111 1111 1111 1111',
  creditcardexp: '1230',
  creditcardverif: '111',
}
/**
 * Turns an order into one paid in a phone's store. The purchases are fields of their own, with the
 * product as the key and "price|order number" as the value, such as `T0010: '25|GPA.3'`.
 */
const fromStore = (orders: Fields) => ({ ...orders, pmtmethod: 6, payment: 'appstore', source: 'Google' })

/** Signs in a member. `account()` loads their record, teams and history as the app does; `order()` sends an order. */
async function member(user: string) {
  const a = await season.signIn(user)
  const account = async () => {
    // Sending the token instead of a password reads the record anew, so each call of `account()`
    // shows what the service holds at that moment.
    const { member, teams } = await post('/scripts/authenticate.cgi', { a })
    const { page, transactions } = await get(`/myaccount/${member.id}/fantasybucks/`, { a })
    // The first transaction is the latest one, so together with the page data it reveals a new
    // entry without comparing the whole list. A reply without transactions gives undefined here
    // instead of an exception.
    return { member, teams, history: [page, transactions?.[0]] }
  }
  return { a, account, order: (path: string, fields: Fields) => post(path, { a, ...fields }) }
}

/**
 * A purchase is looked up by product and order number together. A reply without a sale counts as
 * not recorded.
 */
const isRecorded = async (sku: string, transaction: string) =>
  !!(await post('/javascript/checkorder.cgi', { sku, transaction })).sale?.id

// ---------------------------------------------------------------- accepted orders

it.each<[string, string, string, Fields, object, object]>([
  ['a trade pack', 'rowan', '1501', { numTrades: 10, ...card }, { trades: 13 }, {}],
  ['single trades', 'rowan', '1501', { numTrades: 3, paidtrades: 4, ...card }, { trades: 7 }, {}],
  ['Benchsafe', 'rowan', '1501', { addon: 14, ...card }, { trades: 8 }, { protected: 'Y' }],
  ['an upgrade', 'pass', '1515', { package: 100127, ...card }, {}, { code: 'C', tradecerts: 5 }],
  [
    'an upgrade without a pass',
    'basic',
    '1602',
    { package: 100127, ...card },
    {},
    { code: 'C', tradecerts: 3 },
  ],
  [
    'a held season pass',
    'pass',
    '1515',
    { package: 'seasonpass' },
    {},
    { code: 'C', seasonpass: 'Y', tradecerts: 5 },
  ],
  [
    'a new season pass',
    'basic',
    '1541',
    { package: -100048, ...card },
    { seasonpass: 'Y' },
    { code: 'C', seasonpass: 'Y', tradecerts: 4 },
  ],
  [
    'trades for Fantasy Bucks',
    'exact',
    '1518',
    { numTrades: '10 for 3200 bucks' },
    { trades: 12, fantasybucks: 0 },
    {},
  ],
  [
    'an upgrade made free by a code',
    'basic',
    '1602',
    { package: 100127, promocode: 'UPFREE' },
    {},
    { code: 'C', tradecerts: 3 },
  ],
])(
  'gives the member and the team what belongs to %s',
  async (_, user, team, fields, memberChange, teamChange) => {
    const { order, account } = await member(user)
    // The state before the order is the base of the expected state, so a row names just the fields
    // that change.
    const before = await account()
    const reply = await order(upgrade(team), fields)
    expect(reply.error).toBeUndefined()
    const after = await account()
    // Any other field that changed would fail here. For the trade pack, 3 trades become 13 and
    // everything else must stay. `subscription` is taken from the new record, which leaves it out
    // of the comparison.
    expect(after.member).toEqual({
      ...before.member,
      ...memberChange,
      subscription: after.member.subscription,
    })
    // A member can have several teams, so the team is found by its id and not by its position.
    const held = (teams: { id: string }[]) => teams.find(({ id }) => id === team)
    expect(held(after.teams)).toEqual({ ...held(before.teams), ...teamChange })
    // The app can go on with the reply alone: its team must equal the one that a fresh sign-in
    // returns.
    expect(reply.team).toEqual(held(after.teams))
    expect(reply.member).toMatchObject({
      trades: after.member.trades,
      fantasybucks: after.member.fantasybucks,
    })
  },
)

it('lists purchases with Fantasy Bucks in the history', async () => {
  const { order, account } = await member('rich')
  await order(upgrade('1519'), { numTrades: '20 for 6000 bucks' })
  const { member: rich, history } = await account()
  // The balance of 500 after an amount of -6000 means that rich starts with 6500.
  expect(rich.fantasybucks).toBe(500)
  expect(history[1]).toMatchObject({ amount: -6000, balance: 500, headline: '20 trades purchased' })
})

// ---------------------------------------------------------------- refused orders

const noChange: [string, string, string, Fields, string][] = [
  ['a declined card', 'rowan', upgrade('1501'), { addon: 14, ...card, creditcardverif: 222 }, 'declined'],
  [
    'a card refused in two texts',
    'rowan',
    upgrade('1501'),
    { addon: 14, ...card, creditcardverif: 333 },
    'declined',
  ],
  ['no payment', 'rowan', upgrade('1501'), { addon: 14, price: '0.00' }, 'paid'],
  [
    'a store order that failed, with the card still in the form',
    'rowan',
    upgrade('1501'),
    { addon: 14, ...card, store: 'Google' },
    'paid',
  ],
  ['an order unknown to the store', 'rowan', upgrade('1501'), fromStore({ T0010: '25|BAD-1' }), 'store'],
  [
    'one bad item among good ones',
    'rowan',
    upgrade('1501'),
    { addon: 14, numTrades: 7, ...card },
    'trade pack',
  ],
  ['a package that the team has', 'rowan', upgrade('1501'), { package: 100127, ...card }, 'complete'],
  ['Benchsafe twice', 'three', upgrade('1509'), { addon: 14, ...card }, 'Benchsafe'],
  ['trades alone for a Starter team', 'basic', upgrade('1602'), { numTrades: 10, ...card }, 'Access denied.'],
  ['a pass that has been used', 'passused', upgrade('1545'), { package: 'seasonpass' }, 'season pass'],
  ['too few Fantasy Bucks', 'poor', upgrade('1517'), { numTrades: '10 for 3200 bucks' }, 'Fantasy Bucks'],
  [
    'a paid package in a barred state',
    'blocked',
    upgrade('1527'),
    { package: 100127, ...card },
    'where you live',
  ],
  [
    'a code for registrations',
    'basic',
    upgrade('1602'),
    { package: 100127, promocode: 'FREEBIE', ...card },
    'Invalid code',
  ],
  ['the team of somebody else', 'rowan', upgrade('1509'), { numTrades: 10, ...card }, 'Access denied.'],
  ['free trades in a week that has none', 'rowan', TRADES, { team: 1501, howpay: 'free' }, 'free'],
  ['prepaid trades that are not there', 'poor', TRADES, { team: 1517, howpay: 'prepaid' }, 'prepaid'],
  ['a certificate that is not there', 'poor', TRADES, { team: 1517, howpay: 'tradecert' }, 'certificate'],
  ['a second season pass', 'pass', PASS, { package: -100048, ...card }, 'season pass'],
]

// Each row is a test of its own, so the reset runs between them and all rows can use the same
// transaction number.
it.each(noChange)('refuses %s and changes nothing', async (_, user, path, fields, text) => {
  const { order, account } = await member(user)
  const before = await account()
  const reply = await order(path, { ...fields, transaction: 40000001 })
  // `String()` also copes with an error that is a list of texts, which it joins. A missing error
  // becomes "undefined", which contains none of the expected texts.
  expect(String(reply.error)).toContain(text)
  expect(reply.sale).toBeUndefined()
  // This covers the history too, so a refused order must not leave a transaction there either.
  expect(await account()).toEqual(before)
  // A refused store purchase must stay unrecorded as well. The condition picks the row that
  // reports one.
  if ('T0010' in fields) expect(await isRecorded('T0010', 'BAD-1')).toBe(false)
})

it('accepts a transaction number again after a refusal', async () => {
  const { order, account } = await member('rowan')
  const fields = { numTrades: 10, ...card, transaction: 40000002 }
  // The refused order must not use up the number. If it did, the next order would be taken for a
  // repetition and the trades would stay at 3 instead of rising to 13.
  await order(upgrade('1501'), { ...fields, creditcardverif: 222 })
  await order(upgrade('1501'), fields)
  expect((await account()).member.trades).toBe(13)
})

it('sells upgrades only at certain times, but packs of trades always', async () => {
  await control('POST', '/scene', { upgrade: false })
  const { order, account } = await member('rowan')
  // Both orders go to the same address, so the refusal has to depend on what is ordered and not on
  // the path.
  expect((await order(upgrade('1501'), { addon: 14, ...card })).error).toBeDefined()
  await order(upgrade('1501'), { numTrades: 10, ...card })
  expect((await account()).member.trades).toBe(13)
})

// ---------------------------------------------------------------- repeated requests

it.each<[string, string, string, Fields, Fields]>([
  ['trades', 'rowan', TRADES, { team: 1501, howpay: 10, ...card }, { howpay: 'prepaid' }],
  ['an upgrade', 'rowan', upgrade('1501'), { addon: 14, numTrades: 20, ...card }, { numTrades: 100 }],
  ['Fantasy Bucks', 'rich', upgrade('1519'), { numTrades: '10 for 3200 bucks' }, {}],
  ['a season pass', 'rowan', PASS, { package: -100048, ...card }, {}],
  [
    'a new team',
    'rowan',
    REGISTER,
    { teamname: 'Second Nine', package: 100070, ...card },
    { teamname: 'Third Nine' },
  ],
])('charges for %s only once with the same transaction number', async (_, user, path, fields, repeat) => {
  const { order, account } = await member(user)
  const first = await order(path, { ...fields, transaction: 40000003 })
  const after = await account()
  // `repeat` changes the order but not its number, and the first order must still count. In the
  // second row 20 trades were bought, so asking for 100 under the same number must add none.
  const again = await order(path, { ...fields, ...repeat, transaction: 40000003 })
  // `current` is copied from the second reply and so left out of the comparison. All else must be
  // the same as in the first reply, the sale included.
  expect(again).toEqual({ ...first, current: again.current })
  expect(await account()).toEqual(after)
})

it('accepts a transaction number only from the member who used it first', async () => {
  const rowan = await member('rowan')
  const exact = await member('exact')
  const { sale } = await rowan.order(TRADES, { team: 1501, howpay: 10, ...card, transaction: 40000004 })
  // Both members use the number 40000004. The second must get a sale of their own and not the
  // first member's: exact goes from 2 trades to 12.
  const other = await exact.order(TRADES, { team: 1518, howpay: 10, ...card, transaction: 40000004 })
  expect(other.sale.id).not.toBe(sale.id)
  expect(other.member.trades).toBe(12)
})

it("counts a purchase in a phone's store only once, even if it is reported in different ways", async () => {
  const { order, account } = await member('rowan')
  const pack = { T0010: '25|GPA.1234-5678-9012-34567..0.and-more-than-39' }
  // The same store purchase is reported three times, each with a new transaction number: here as
  // trades, then as an upgrade, and last beside an order paid by card. Only the store's order
  // number shows that it is the same one.
  const { sale } = await order(TRADES, { team: 1501, howpay: 10, ...fromStore(pack), transaction: 40000005 })
  const again = await order(upgrade('1501'), { numTrades: 10, ...fromStore(pack), transaction: 40000006 })
  expect(again.sale.id).toBe(sale.id)
  await order(upgrade('1501'), { addon: 14, ...card, ...pack, source: 'Web', transaction: 40000007 })
  // These are the 3 trades at the start, 10 for the pack, counted once, and 5 that come with
  // Benchsafe.
  expect((await account()).member.trades).toBe(3 + 10 + 5)
  expect(await isRecorded('T0010', 'GPA.1234-5678-9012-34567..0.and-more-than-39')).toBe(true)
  // The same order number under another product is not a recorded purchase.
  expect(await isRecorded('T0020', 'GPA.1234-5678-9012-34567..0.and-more-than-39')).toBe(false)
})

it('finds out by the price how many single trades a store has sold', async () => {
  const { order } = await member('rowan')
  // At 2.99 each, 11.96 pays for 4 trades, so 3 become 7. The 1 in `howpay` and the 50 in
  // `paidtrades` must not count.
  const fields = fromStore({ T0001: '11.96|GPA.2' })
  const { member: rowan, sale } = await order(TRADES, { team: 1501, howpay: 1, paidtrades: 50, ...fields })
  expect([rowan.trades, sale.total, sale.items[0].price]).toEqual([7, '11.96', '2.99'])
})

// ---------------------------------------------------------------- purchases that are reported with another order

it('accepts other purchases with an order if they fit, and keeps the rest for the right team', async () => {
  const { order, account } = await member('premium')
  // Of these four, just T0010 fits an order for team 1513. The others are an upgrade to Complete,
  // Benchsafe and a new team.
  const leftOver = { T0010: '25|GPA.3', R100127: '20|GPA.4', A0014: '10|GPA.5', R100070: '19.95|GPA.6' }
  // The team must have Benchsafe already, or A0014 would fit it and be used up here.
  await control('POST', '/team', { id: '1513', set: { protected: true } })
  const { sale, team } = await order(upgrade('1513'), {
    numTrades: 20,
    ...card,
    ...leftOver,
    payment: 'appstore',
  })
  expect(sale.total).toBe('65.00')
  expect(team).toMatchObject({ code: 'C', tradecerts: 2 })
  // 12 trades at the start, 20 ordered by card and 10 from the reported pack.
  expect((await account()).member.trades).toBe(12 + 20 + 10)
  expect(await isRecorded('T0010', 'GPA.3')).toBe(true)
  // Purchases that do not fit must stay unrecorded, since recording them would keep the right team
  // from getting them later.
  for (const [sku, number] of [
    ['R100127', 'GPA.4'],
    ['A0014', 'GPA.5'],
    ['R100070', 'GPA.6'],
  ] as const) {
    expect(await isRecorded(sku, number)).toBe(false)
  }

  // The left-over purchases now arrive with the team they were made for, and both take effect
  // although they were reported before.
  const own = await order(upgrade('1514'), fromStore({ R100127: '20|GPA.4', A0014: '10|GPA.5' }))
  expect(own.team).toMatchObject({ code: 'C', protected: 'Y' })
  expect(await isRecorded('R100127', 'GPA.4')).toBe(true)
})

// ---------------------------------------------------------------- lineups

async function lineupOf(a: string, team: string): Promise<Record<string, string>> {
  const { team: record } = await get(`/golf/razevivez/team/${team}/mock`, { a })
  // The result maps slots to golfers, as in `B1: '33143'`, with an empty text for an empty slot.
  // In this form it can be spread into a lineup order and compared with a later reading.
  return Object.fromEntries(
    record.roster.map((slot: { id: string; player?: { id: string } }) => [slot.id, slot.player?.id ?? '']),
  )
}

it('charges a prepaid trade for each new golfer, one certificate for a whole lineup, and nothing for an unchanged lineup', async () => {
  const { a, order, account } = await member('rowan')
  // `teams[0]` is team 1501, because that is rowan's first team. Another member would need a
  // search by id.
  const counts = async () => {
    const { member, teams } = await account()
    return [member.trades, teams[0].tradecerts]
  }
  // Two slots get new golfers, so 2 of the 3 prepaid trades are used and 1 remains. The 2
  // certificates stay.
  const lineup = { ...(await lineupOf(a, '1501')), B1: '33143', B2: '33144' }
  // Trades take two steps: this order yields the sale, and the lineup is then sent with its id.
  const { sale } = await order(TRADES, { team: 1501, howpay: 'prepaid', transaction: 40000008 })
  const save = { team: 1501, saleid: sale.id, howpay: 'prepaid', ...lineup }
  expect((await order(LINEUP, save)).sale.confirmation).toMatch(/^\d+-\d+$/)
  expect(await counts()).toEqual([1, 2])
  expect(await lineupOf(a, '1501')).toEqual(lineup)
  // Compared with the saved lineup nothing is new now, so the same request costs nothing.
  await order(LINEUP, save)
  expect(await counts()).toEqual([1, 2])

  // Two more new golfers need 2 prepaid trades, but 1 is left. The lineup must be refused as a
  // whole, not saved in part.
  const third = { ...lineup, B3: '33145', B4: '33146' }
  expect((await order(LINEUP, { ...save, ...third })).error).toContain('prepaid')
  expect(await lineupOf(a, '1501')).toEqual(lineup)
  // One certificate pays for both golfers, so the certificates go from 2 to 1 and the prepaid
  // trade is kept.
  await order(LINEUP, { ...save, ...third, howpay: 'tradecert' })
  expect(await counts()).toEqual([1, 1])
})

it('charges nothing for trades in a free week', async () => {
  // This replaces the scene from `beforeEach`. Lineups must be read after it, not before.
  await control('POST', '/reset', { scene: 'free-trading' })
  const { a, order } = await member('rowan')
  const lineup = { ...(await lineupOf(a, '1501')), B1: '33143' }
  const { sale } = await order(TRADES, { team: 1501, howpay: 'free', ...card })
  expect(sale.total).toBe('0.00')
  const { member: rowan, team } = await order(LINEUP, { team: 1501, howpay: 'free', ...lineup })
  // B1 has a new golfer, yet the 3 trades and 2 certificates are as at the start.
  expect([rowan.trades, team.tradecerts, team.roster[0].player.id]).toEqual([3, 2, '33143'])
})

it.each<[string, Fields, string]>([
  ['is incomplete', { B1: '' }, 'six'],
  ['has a golfer twice', { B1: '33017' }, 'once'],
  ['has an unknown golfer', { B1: '99999' }, 'not found'],
  ['is over the cap', { B1: '33018', B6: '33023' }, 'cap'],
])('refuses a lineup that %s', async (_, change, text) => {
  const { a, order } = await member('rowan')
  // Each change is laid over rowan's own valid lineup, so the changed slots are the one reason for
  // a refusal. The row with 33017 relies on rowan having that golfer in another slot.
  const lineup = await lineupOf(a, '1501')
  expect((await order(LINEUP, { team: 1501, howpay: 'prepaid', ...lineup, ...change })).error).toContain(text)
  expect(await lineupOf(a, '1501')).toEqual(lineup)
})

it('refuses to trade golfers who have started to play', async () => {
  await control('POST', '/reset', { scene: 'flex' })
  // A round has to be played first, so that there are golfers who have started.
  await control('POST', '/play', { step: 'round' })
  const { a, order } = await member('rowan')
  const lineup = await lineupOf(a, '1501')
  expect((await order(LINEUP, { team: 1501, howpay: 'prepaid', ...lineup, B1: '33149' })).error).toContain(
    'started',
  )
})

it('refuses trades while trading is closed', async () => {
  await control('POST', '/reset', { scene: 'live' })
  const { order } = await member('rowan')
  expect((await order(TRADES, { team: 1501, howpay: 'prepaid' })).error).toBe('Trading is closed.')
})

it('accepts a repeated lineup and store purchase after trading has ended', async () => {
  const { a, order, account } = await member('rowan')
  // The pack has no transaction number, so a repetition can be recognised by GPA.7 alone.
  const pack = { team: 1501, howpay: 10, ...fromStore({ T0010: '25|GPA.7' }) }
  const { sale } = await order(TRADES, pack)
  const save = { team: 1501, saleid: sale.id, howpay: 'prepaid', ...(await lineupOf(a, '1501')), B1: '33143' }
  await order(LINEUP, save)
  const after = await account()
  // This uses `/scene` and not `/reset`, because the sale and the lineup made above must still be
  // there.
  await control('POST', '/scene', { scene: 'live' })
  // Repetitions get their old answers although trading has ended, as the app may not have received
  // the first reply. A lineup with a different golfer is a new trade and is refused.
  expect((await order(TRADES, pack)).sale.id).toBe(sale.id)
  expect((await order(LINEUP, save)).sale.confirmation).toBe(sale.confirmation)
  expect((await order(LINEUP, { ...save, B1: '33144' })).error).toBe('Trading is closed.')
  expect((await account()).member.trades).toBe(after.member.trades)
})

it('saves a lineup that was paid by an order for another team', async () => {
  const { a, order } = await member('premium')
  const pack = fromStore({ T0010: '25|GPA.8' })
  const { sale } = await order(upgrade('1543'), { numTrades: 10, ...pack })
  // The pack was already used for team 1543, so reporting it for 1513 returns that sale and adds
  // nothing new.
  expect((await order(TRADES, { team: 1513, howpay: 10, ...pack })).sale.id).toBe(sale.id)
  const save = { team: 1513, saleid: sale.id, howpay: 'prepaid', ...(await lineupOf(a, '1513')) }
  // The sale belongs to the other team, but the same member owns both, so it is accepted for this
  // lineup.
  expect((await order(LINEUP, save)).sale.confirmation).toBe(sale.confirmation)
  const stranger = await member('rowan')
  // Another member cannot use the sale, not even for a team of their own.
  expect((await stranger.order(LINEUP, { ...save, team: 1501 })).sale).toBeUndefined()
})

it('starts Benchsafe with the current week, and earlier weeks keep their points', async () => {
  // Benchsafe must be taken off first, since a team that has it is refused a second one.
  await control('POST', '/team', { id: '1522', set: { protected: false } })
  const { a, order } = await member('injured')
  const weeks = async () => (await get('/golf/razevivez/team/1522/matchup', { a })).matchups
  // This is read after Benchsafe was removed and before it is bought, so the comparison shows the
  // effect of the purchase alone.
  const before = await weeks()
  expect((await order(upgrade('1522'), { addon: 14, ...card })).team.protected).toBe('Y')
  expect(await weeks()).toEqual(before)
})
