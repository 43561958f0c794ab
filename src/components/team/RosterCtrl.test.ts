/*
 * Tests the lineup screen at two levels. Most cases run RosterCtrl inside the frame of TeamCtrl
 * and read its refs, while the last ones mount the page and compare its text and button labels.
 * The scene given to `playAs` sets the state of the season, and with it whether trades are open.
 * Tests then change the simulated server, the shared trade service or the clock, and check what
 * the open screen makes of it.
 */
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { broadcast } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone } from '../../../local/phone'
import { lineupOf, setLineup } from '../../../local/service/world/lineups'
import { openPage, openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import Lineup from './roster.vue'
import { RosterCtrl } from './RosterCtrl'
import { TeamCtrl } from './TeamCtrl'
import { useTradeService } from './trade/TradeService'

// With these mocks no dialog opens, and a question resolves to undefined, so no choice is ever
// taken.
vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

/** Opens the lineup of a team on a phone whose store sells Benchsafe. */
async function open(user: string, teamId: string, scene: string, prepare = async () => {}) {
  installPhone('google')
  const game = await playAs(user, teamId, scene)
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  // Runs after the store is ready but before the screen exists, so whatever `prepare` changes in
  // shared services is what RosterCtrl finds at its start.
  await prepare()
  const address = `/member/team/${teamId}/roster`
  const { screen, isShown } = await openScreen(address, RosterCtrl, { teamId }, TeamCtrl)
  // A load that fails sets "failed" instead, so the wait then times out and the test stops here.
  await vi.waitUntil(() => screen.status.value === 'ready')
  return { ...screen, isShown, game }
}

// Trading and protection depend on different things: closed trading removes only "trade", and the
// playoffs remove only "protect". The Basic team gets "upgrade" in place of "protect", and the
// disabled team can't trade at all.
it.each([
  ['a Complete team', 'rowan', '1501', 'trading', ['trade', 'protect']],
  ['a Complete team while trading is closed', 'rowan', '1501', 'live', ['protect']],
  ['a team with Benchsafe', 'three', '1509', 'trading', ['trade']],
  ['a Complete team in the playoffs', 'rowan', '1501', 'playoff-trading', ['trade']],
  ['a Basic team', 'three', '1540', 'trading', ['trade', 'upgrade']],
  ['a disabled team', 'basic', '1571', 'trading', ['upgrade']],
])('offers %s only what it can use', async (_, user, team, scene, expected) => {
  const { canTrade, canProtect, canUpgrade } = await open(user, team, scene)
  const offers = { trade: canTrade, upgrade: canUpgrade, protect: canProtect }
  // Names come out in the order of the keys in `offers`, so the expected lists must keep to trade,
  // upgrade, protect.
  expect(Object.keys(offers).filter((name) => offers[name as keyof typeof offers].value)).toEqual(expected)
})

it('shows the saved golfers, not those whom the member has picked but not paid for', async () => {
  let saved: unknown[] = []
  const screen = await open('rowan', '1501', 'trading', async () => {
    const trades = useTradeService()
    await trades.getRoster()
    saved = trades.team.roster.map(({ player }) => player!.name)
    // The names are saved before this pick. Opening the screen must then put the former golfer
    // back into B3.
    trades.trade('B3', { id: 1, name: 'Nobody, Ned' })
  })
  expect(screen.rows.value.map(({ slot }) => slot.player!.name)).toEqual(saved)
})

it('keeps a golfer whom the member picks on the next screen while this one still loads', async () => {
  const { doRefresh, isShown, game } = await open('rowan', '1501', 'trading')
  const trades = useTradeService()
  // Holds the server's reply until `answer()` is called, so that the member can leave and pick a
  // golfer while the refresh is under way.
  const answer = game.holdReplies('1501/mock')
  const refreshed = doRefresh()
  isShown.value = false
  // Gives watchers of `isShown` a chance to run before the pick is made.
  await nextTick()
  trades.trade('B3', { id: 1, name: 'Nobody, Ned' })
  answer()
  await refreshed
  // The late reply reaches `loadRoster` out of view, where it returns before `dropTrades`.
  // Otherwise the pick for B3 would be lost.
  expect(trades.getTrades().map(({ id }) => id)).toEqual(['B3'])
})

it('stops offering trades on an open lineup when trading closes', async () => {
  const { canTrade, period } = await open('rowan', '1501', 'trading')
  expect([canTrade.value, period.value]).toEqual([true, 'Week 13'])
  // The lineup isn't loaded again here. Both values have to follow the calendar alone once the
  // event is out.
  delete useGameService().getDetails().trading
  broadcast('event:game')
  expect([canTrade.value, period.value]).toEqual([false, undefined])
})

// While trades are open the address names the place as well as the golfer, as in players/B1/33010.
// When they are closed it names only the golfer, as in player/33010.
it.each([
  ['trading', 'Week 13', '/roster/players/B1/33010/news'],
  ['playoff-trading', 'Round 1', '/roster/players/B1/33010/news'],
  ['live', undefined, '/roster/player/33010/news'],
])('names the period and opens the right page of a golfer: %s', async (scene, name, page) => {
  const { rows, period } = await open('rowan', '1501', scene)
  expect(period.value).toBe(name)
  expect(rows.value[0]!.page).toContain(page)
})

it('shows trades that were made on another device after a refresh, and highlights them for a moment', async () => {
  const { rows, doRefresh, game } = await open('rowan', '1501', 'trading')
  const names = () => rows.value.map(({ slot }) => slot.player!.name)
  const changed = () => rows.value.filter(({ slot }) => slot.changed).map(({ slot }) => slot.id)
  const [, ...others] = names()
  // Changes only the first golfer, and only on the server, so the phone can't know of it before
  // the refresh.
  setLineup(game.world, '1501', 13, ['33057', ...lineupOf(game.world, '1501', 13).slice(1)])
  // Must come before the refresh, so that the timer which removes the highlight starts on the fake
  // clock. Only the timeout functions are replaced.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await doRefresh()
  expect(game.sent.some(({ path, fields }) => path.endsWith('/news/') && fields._)).toBe(true)
  expect([names(), changed()]).toEqual([['Padgrove, Enzo', ...others], ['B1']])
  // Matches `MARKED_FOR` in RosterCtrl; a longer highlight there needs a longer step here.
  vi.advanceTimersByTime(5000)
  expect(changed()).toEqual([])
  vi.useRealTimers()
})

it('locks golfers on an open lineup soon after they have started to play', async () => {
  // The fake clock also moves along with real time, so the waits inside `open` can still end.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const { rows, game } = await open('rowan', '1501', 'flex')
  const locked = () => rows.value.filter(({ slot }) => slot.locked).map(({ slot }) => slot.id)
  expect(locked()).toEqual(['B1', 'B3', 'B4', 'B5', 'B6'])
  game.replies['liveplayers.cgi'] = { player: [{ RPPLAYERID: 33017, total: 0 }] }
  await vi.advanceTimersByTimeAsync(5 * 60_000 + 1000)
  // The new reply replaces the locks instead of adding to them: B1 and B3 to B6 were locked
  // before, and only B2 is afterwards.
  await vi.waitFor(() => expect(locked()).toEqual(['B2']))
  vi.useRealTimers()
})

/**
 * The names include an apostrophe, a suffix after a second comma, accents and an ampersand, so
 * wrong escaping would show up. O'Dwennin is the one without news.
 */
const golfers =
  "Marsh, Alden $21.5 Latest News Orme-Tallis, Jude $19.0 Latest News O'Dwennin, Pascal $17.5 " +
  'Varrick, III, Alden $15.0 Latest News Sörvall, Mikkél $13.5 Latest News Tarnley, J&K $12.5 Latest News'
const replace = [
  'Replace Marsh, Alden',
  'Replace Orme-Tallis, Jude',
  "Replace O'Dwennin, Pascal",
  'Replace Varrick, III, Alden',
  'Replace Sörvall, Mikkél',
  'Replace Tarnley, J&K',
]

// Index 1 is the second place, B2, the same one that is unlocked at first in the "flex" test
// above. In the "live" scene the heading has no period and the places have no buttons.
it.each([
  ['trading', 'Fairway Foxes Week 13 Add Benchsafe', replace],
  // Only one of the golfers hasn't started.
  ['flex', 'Fairway Foxes Week 12 Add Benchsafe', replace.map((name, at) => (at === 1 ? name : 'Locked'))],
  ['live', 'Fairway Foxes Add Benchsafe', []],
])('the page has a button for each golfer who can be replaced (scene "%s")', async (scene, head, labels) => {
  await playAs('rowan', '1501', scene)
  const page = await openPage('/member/team/1501/roster', Lineup, { teamId: '1501' }, TeamCtrl)
  await vi.waitFor(() => expect(page.read()).toContain(`${head} Refresh ${golfers}`))
  expect(page.labels('.lineup-places')).toEqual(labels)
  expect(page.labels('ion-header')).toEqual(['Back', 'Add Benchsafe'])
})

it('the page tells which golfers are injured, have news or are protected', async () => {
  await playAs('injured', '1522', 'trading')
  const page = await openPage('/member/team/1522/roster', Lineup, { teamId: '1522' }, TeamCtrl)
  // Compares whole rows, so a badge too many, a missing one or a different order fails as well.
  await vi.waitFor(() =>
    expect(page.rows('.golfer')).toEqual([
      'Corrowane, Teo $19.5',
      'Yardlean, Piers $16.0 Injured Bye',
      'Dellwick, Noor $23.0 Latest News',
      'Jessamund, Rowe $18.5 Benchsafe Injured',
      'Tidewell, Corin $12.5',
      'Kittering, Magnus $9.0',
    ]),
  )
})
