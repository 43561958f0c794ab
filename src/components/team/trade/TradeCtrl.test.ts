/*
 * Checks the trades screen from picked golfers to saved lineup: which trades are saved at once,
 * which lead to the payment, and when none may go on. `start` signs in and places the trades in
 * the service, and `pick` also opens the controller on them. Tests that read rows or tap buttons
 * use `start` and then render the page themselves. The scene sets whether golfers can still be
 * traded.
 */
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { usePlayerService } from '@/components/player/PlayerService'
import { openPage, openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import Trades from './index.vue'
import { TradeCtrl } from './TradeCtrl'
import { useTradeService } from './TradeService'

// `ask` returns nothing here, so a test can prove that no question was asked by looking at its
// calls.
vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

/** Picks cheap golfers for the first `count` places of a team. */
async function start(user: string, team: string, count: number, scene = 'trading') {
  const game = await playAs(user, team, scene)
  const trades = useTradeService()
  // Has to come before the trades, because the places are read from the loaded roster.
  await trades.getRoster()
  const held = trades.team.roster.map(({ player }) => String(player?.id))
  // Leaves out golfers who are in the lineup already. Ids are compared as strings, since they may
  // be numbers or strings.
  const golfers = (await usePlayerService().findAll(2)).filter(({ id }) => !held.includes(String(id)))
  // `pop` takes each golfer off the end of the list, so none is picked for two places.
  for (const { id } of trades.team.roster.slice(0, count)) trades.trade(id, golfers.pop()!)
  return { game, trades }
}

/** Picks cheap golfers for the first `count` places of a team, and opens the screen with these trades. */
async function pick(user: string, team: string, count: number, scene = 'trading') {
  const { game, trades } = await start(user, team, count, scene)
  const { screen, router } = await openScreen(`/member/trades/${team}`, TradeCtrl, { teamId: team })
  await vi.waitUntil(() => screen.status.value === 'ready')
  // A function, so that it counts the saving requests at the time of the check and not when the
  // screen opens.
  const saved = () => game.sent.filter(({ path }) => path.endsWith('finished.cgi')).length
  return { game, trades, screen, saved, path: () => router.currentRoute.value.path }
}

// A lineup has six places: six picks fill that of the new team, while five leave one empty and it
// must stay on the screen.
it.each([
  ['saves the first golfers of a new team at once', 'fresh', '1628', 6, /roster\/confirm\/\d/],
  ['doesn’t save a lineup with an empty place', 'fresh', '1628', 5, /trades\/1628$/],
  ['saves the trades of an Unlimited team at once', 'premium', '1603', 1, /roster\/confirm\/\d/],
  ['lets a member choose how to pay before anything is saved', 'rowan', '1501', 1, /trades\/1501\/payment$/],
])('%s', async (_, user, team, count, expected) => {
  const { screen, saved, path } = await pick(user, team, count)
  const prepaid = useLoginService().getMember()!.trades
  await screen.choosePayment()
  await vi.waitFor(() => expect(path()).toMatch(expected))
  // The confirmation page goes with exactly one saving request, any other page with none. The
  // number of prepaid trades stays the same in all four cases.
  expect([saved(), useLoginService().getMember()!.trades]).toEqual([
    path().includes('confirm') ? 1 : 0,
    prepaid,
  ])
})

it('lets a newcomer pay if the server doesn’t save their first golfers for free', async () => {
  const { game, screen, path } = await pick('fresh', '1628', 6)
  // The server now answers with an error of its own. The first try then stays on this screen, and
  // the second leads to the payment.
  game.replies['addsaleTrade.cgi'] = { error: 'Not enough trades.' }
  await screen.choosePayment()
  expect(path()).toBe('/member/trades/1628')
  await screen.choosePayment()
  await vi.waitFor(() => expect(path()).toBe('/member/trades/1628/payment'))
})

it('saves the first golfers of a new team for free, even if the connection was lost on the first try', async () => {
  const { game, screen, path } = await pick('fresh', '1628', 6)
  // Drops the connection for requests until it is deleted again. Unlike a refusal by the server,
  // this must not lead to the payment: the second try saves for free.
  game.trouble.with = () => 'dropped'
  await screen.choosePayment()
  expect(path()).toBe('/member/trades/1628')
  delete game.trouble.with
  await screen.choosePayment()
  await vi.waitFor(() => expect(path()).toMatch(/roster\/confirm\/\d/))
})

it('offers no trades to a team whose access is restricted', async () => {
  const { screen } = await pick('basic', '1571', 1)
  expect([screen.canTrade.value, screen.canGoOn.value]).toEqual([false, false])
})

it('cancels trades without a question, and leads back to the lineup when none is left', async () => {
  const { trades, screen, path } = await pick('rowan', '1501', 3)
  // One of three trades is cancelled, so two are left and the screen stays. It is left once the
  // last trade has gone.
  screen.cancelTrade(trades.getTrades()[0]!)
  await nextTick()
  expect([trades.countTrades(), path()]).toEqual([2, '/member/trades/1501'])
  screen.cancelAllTrades()
  await vi.waitFor(() => expect(path()).toBe('/member/team/1501/roster'))
  expect([trades.countTrades(), vi.mocked(ask).mock.calls]).toEqual([0, []])
})

it('tells a member who is too late that trading is closed', async () => {
  const notices = vi.fn()
  listen('flash:message', notices)
  const { screen } = await pick('rowan', '1501', 1, 'live')
  await vi.waitFor(() => expect(notices.mock.lastCall![0]).toMatchObject([{ text: 'Trading is closed.' }]))
  expect(screen.canGoOn.value).toBe(false)
})

it('allows a lineup that costs exactly $100, and says by how much a dearer one is over the cap', async () => {
  const notices = vi.fn()
  listen('flash:message', notices)
  const { trades, screen, saved } = await pick('rowan', '1501', 1)
  // Gives all six golfers the same salary. With B1 at 20, the lineup costs 5 × 16 + 20 = 100,
  // which is still allowed; with 20.1 it is 0.1 over.
  for (const { player } of trades.team.roster) player!.salary = 16
  trades.trade('B1', { id: 1, name: 'Marsh, Alden', salary: 20 })
  expect([screen.total.value, screen.canGoOn.value]).toEqual(['$100.0', true])
  trades.trade('B1', { id: 1, name: 'Marsh, Alden', salary: 20.1 })
  expect([screen.total.value, screen.canGoOn.value]).toEqual(['$100.1', false])
  // The notice isn't there at once; it follows the changed total on Vue's next tick.
  await nextTick()
  expect(notices.mock.lastCall![0]).toMatchObject([{ text: '$0.1 over the $100 salary cap.' }])
  // Calls the method directly, so it has to refuse by itself and not rely on a disabled button.
  await screen.choosePayment()
  expect(saved()).toBe(0)
  // The lineup now costs 5 × 16 + 12 = 92, and an empty list takes the notice away.
  trades.trade('B1', { id: 1, name: 'Marsh, Alden', salary: 12 })
  await nextTick()
  expect(notices.mock.lastCall![0]).toEqual([])
})

it.each([
  [1, 'saves the trades at once if enough are prepaid', 0, /roster\/confirm\/\d/],
  [0, 'shows how many are missing', 0, /trades\/1530\/payment$/],
])('for a store’s reviewer with %d prepaid trades: %s', async (prepaid, _, left, expected) => {
  const { game, screen, path } = await pick('reviewer', '1530', 1)
  const member = useLoginService().getMember()!
  // Sets the number in the app's record and in the simulated server's, so that both agree. One
  // prepaid trade pays for the one pick and leaves 0; with none, the payment opens.
  member.trades = game.world.members.get(Number(member.id))!.trades = prepaid
  await screen.choosePayment()
  await vi.waitFor(() => expect(path()).toMatch(expected))
  expect(useLoginService().getMember()!.trades).toBe(left)
})

it('keeps the trades of an Unlimited team pending while the phone is offline', async () => {
  const notices = vi.fn()
  const { trades, screen, path } = await pick('premium', '1603', 1)
  listen('flash:message', notices)
  // Goes offline after the screen is ready, so it is the saving that fails. The trade must still
  // be there to be tried again.
  useSettingsService().setOnline(false)
  await screen.choosePayment()
  expect(notices.mock.lastCall![0]).toMatchObject([{ text: 'Not connected.' }])
  expect([path(), trades.countTrades()]).toEqual(['/member/trades/1603', 1])
})

it('shows the new lineup with its total, and cancels the trade that was tapped', async () => {
  // Fills the first two places. The third row below is therefore a golfer whom the team already
  // had, with "Replace" instead of "Cancel".
  await start('rowan', '1501', 2)
  const page = await openPage('/member/trades/1501', Trades, { teamId: '1501' })
  await vi.waitUntil(() => page.find("Replace O'Dwennin, Pascal"))
  expect(page.rows('.golfer').slice(0, 3)).toEqual([
    'Grimsden, Ugo $7.0 Bye',
    'Tolland, Ike $7.5 Bye',
    "O'Dwennin, Pascal $17.5",
  ])
  expect(page.rows('.lineup-bar')).toEqual(['Cancel Total: $73.0 Next'])
  await page.tap('Cancel the trade for Tolland, Ike')
  expect(page.labels('.lineup-places').slice(0, 2)).toEqual([
    'Cancel the trade for Grimsden, Ugo',
    'Replace Orme-Tallis, Jude',
  ])
  // Orme-Tallis is back in place of Tolland. The total rises by 11.5, from 73.0 to 84.5, because
  // he costs 19.0 and Tolland 7.5.
  expect(page.rows('.lineup-bar')).toEqual(['Cancel Total: $84.5 Next'])
  await page.tap("O'Dwennin, Pascal")
  const { currentRoute } = page.router
  await vi.waitFor(() => expect(currentRoute.value.path).toBe('/member/trades/1501/players/B3/33024/news'))
})

// Locked and replaceable places add up to six while trading is open. Once it has closed, neither
// label is shown.
it.each([
  ['trading', 0, 6],
  // Only one of the golfers hasn't started.
  ['flex', 5, 1],
  ['live', 0, 0],
])('in the scene "%s", %d golfers are locked and %d can be replaced', async (scene, locked, open) => {
  await start('rowan', '1501', 0, scene)
  const page = await openPage('/member/trades/1501', Trades, { teamId: '1501' })
  await vi.waitUntil(() => page.read().includes('Marsh, Alden'))
  const count = (name: string) => page.labels('.lineup-places').filter((one) => one!.startsWith(name)).length
  await vi.waitFor(() => expect([count('Locked'), count('Replace')]).toEqual([locked, open]))
})

it('lets nobody change or save trades a second time while they are being saved', async () => {
  const { game } = await start('premium', '1603', 1)
  const page = await openPage('/member/trades/1603', Trades, { teamId: '1603' })
  await vi.waitUntil(() => page.find('Next')?.disabled === false)
  // Holds back the reply to the saving request, so that the screen stays in the middle of saving
  // during the checks.
  game.holdReplies('finished.cgi')
  // Looked up before the tap, so the check below is about the same button whatever it shows while
  // saving.
  const next = page.find('Next')!
  await page.tap('Next')
  // `inert` takes the whole lineup out of reach for taps and focus, so no place can change under
  // the running request.
  expect(page.rows('.lineup[inert]')).toHaveLength(1)
  expect([next.disabled, page.find('Cancel')!.disabled]).toEqual([true, true])
})
