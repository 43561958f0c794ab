import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { broadcast, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { cardQuestion } from '@/components/payment/cards/askForCard'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { fullname } from '@/components/player/golferTexts'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'
import { installPhone, type PhoneKind } from '../../../../local/phone'
import { openPage, openScreen } from '../../../../tests/openScreen'
import { passSeconds } from '../../../../tests/passSeconds'
import { card } from '../../../../tests/payByCard'
import { playAs } from '../../../../tests/playAs'
import { unrecordedPurchase } from '../../../../tests/unrecordedPurchase'
import Payment from './payment.vue'
import { TradePaymentCtrl } from './TradePaymentCtrl'
import { useTradeService } from './TradeService'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))
vi.mock('@/components/layout/AppWindow.vue', () => import('../../../../tests/PlainWindow'))

let phone: ReturnType<typeof installPhone>
let game: Awaited<ReturnType<typeof playAs>>

beforeEach(() => void vi.mocked(ask).mockReset().mockResolvedValue('cancel'))

/** Signs in Rowan, who has three prepaid trades, and picks golfers for these places. */
async function pick(kind: PhoneKind, places: string[], store = {}, scene = 'trading') {
  phone = installPhone(kind, { store })
  game = await playAs('rowan', '1501', scene)
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  const trades = useTradeService()
  await trades.getRoster()
  const held = trades.team.roster.map(({ player }) => String(player!.id))
  const golfers = (await usePlayerService().findAll(2)).filter(({ id }) => !held.includes(String(id)))
  for (const place of places) trades.trade(place, golfers.pop()!)
}

/** Opens the payment screen after Rowan has picked golfers for these places. */
async function open(kind: PhoneKind, places = ['B3'], store = {}) {
  await pick(kind, places, store)
  const { screen, router } = await openScreen('/member/trades/1501/payment', TradePaymentCtrl, {
    teamId: '1501',
  })
  await vi.waitUntil(() => screen.offers.value?.packs.length)
  return { ...screen, router }
}

const choiceOf = ({ choice }: Awaited<ReturnType<typeof open>>) =>
  choice.value.means ?? choice.value.trades?.id

it.each([
  ['was canceled', () => phone.store.next('canceled'), 'T0010', 'T0010'],
  ['failed', () => phone.store.next('failed'), 'T0010', 'T0010'],
  ['waits for an approval', () => phone.store.next('waiting'), 'T0010', 'prepaid'],
  ['was made, but the trades were declined', () => {}, 'prepaid', 'prepaid'],
])(
  'after a purchase that %s, the next tap never buys the same trades twice',
  async (_, prepare, then, later) => {
    const screen = await open('google')
    screen.choosePurchase(screen.offers.value!.packs[0]!)
    prepare()
    await screen.pay('Google')
    expect(choiceOf(screen)).toBe(then)
    phone.store.approve()
    await nextTick()
    expect(choiceOf(screen)).toBe(later)
  },
)

it('doesn’t buy another single trade if the first one is approved late, and one is enough', async () => {
  const screen = await open('google')
  useLoginService().getMember()!.trades = 0
  screen.choosePurchase(screen.offers.value!.single!, 1)
  phone.store.next('waiting')
  await screen.pay('Google')
  phone.store.approve()
  await nextTick()
  expect(choiceOf(screen)).toBe('prepaid')
})

it.each([
  ['buys no trades', true],
  ['uses no certificate', false],
])('%s if the member has got enough trades on another device', async (_, isPurchase) => {
  const screen = await open('google')
  vi.mocked(ask).mockResolvedValue('ok')
  const notices = vi.fn()
  listen('flash:message', notices)
  useLoginService().getMember()!.trades = 0
  if (isPurchase) screen.choosePurchase(screen.offers.value!.packs[0]!)
  expect(choiceOf(screen)).toBe(isPurchase ? 'T0010' : 'tradecert')
  passSeconds()
  await screen.pay('Google')
  expect([choiceOf(screen), phone.state.store.sold]).toEqual(['prepaid', []])
  expect(notices.mock.lastCall![0]).toMatchObject([
    { level: 'info', text: 'You have enough prepaid trades now.' },
  ])
})

it('uses trades that were already bought when the lineup is refused', async () => {
  const screen = await open('google')
  vi.mocked(ask).mockResolvedValue('ok')
  game.replies['finished.cgi'] = { error: 'Try again.' }
  const { original, player } = useTradeService().getTrades()[0]!
  screen.choosePurchase(screen.offers.value!.packs[0]!)
  await screen.pay('Google')
  const trade = `"${fullname((original as Player).name)}" for "${fullname(player!.name)}"`
  expect(String(vi.mocked(ask).mock.calls[0]![0].text)).toContain(trade)
  expect([choiceOf(screen), screen.prepaid.value]).toEqual(['prepaid', 13])
})

it('charges the price on the screen, even if it changes after the choice', async () => {
  const screen = await open('samsung')
  screen.choosePurchase(screen.offers.value!.packs[0]!)
  expect(screen.totals.value.price).toBe(25)
  game.replies['howpayTrade.cgi'] = { trades: [{ package: 10, price: 30 }] }
  await screen.doRefresh()
  expect([choiceOf(screen), screen.totals.value.price]).toEqual(['T0010', 30])
  game.replies['howpayTrade.cgi'] = { trades: [{ package: 20, price: 40 }] }
  await screen.doRefresh()
  expect([choiceOf(screen), screen.canPay.value]).toEqual([undefined, false])
})

it('counts a single trade only once if it was bought earlier', async () => {
  const screen = await open('google', ['B3', 'B6'], { sold: [unrecordedPurchase('t0001')] })
  useLoginService().getMember()!.trades = 0
  const told = vi.fn()
  listen('flash:message', told)
  screen.choosePurchase(screen.offers.value!.single!, 1)
  await screen.pay('Google')
  expect(screen.prepaid.value).toBe(1)
  expect(told.mock.lastCall![0]).toMatchObject([
    { text: 'Not enough trades available. Add more, or cancel a trade.' },
  ])
})

it('can use a trade from the phone’s store that arrives after the game has refused a lineup', async () => {
  const screen = await open('google', ['B1', 'B2', 'B3'])
  game.replies['finished.cgi'] = { error: 'Busy.' }
  await screen.pay()
  delete game.replies['finished.cgi']
  phone.state.store.sold.push(unrecordedPurchase('t0001'))
  await usePaymentService().check(true)
  const held = useTradeService().team.roster.map(({ player }) => String(player!.id))
  const golfers = await usePlayerService().findAll(2)
  useTradeService().trade(
    'B4',
    golfers.findLast(({ id }) => !held.includes(String(id)))!,
  )
  expect([choiceOf(screen), screen.prepaid.value]).toEqual(['prepaid', 4])
  await screen.pay()
  expect(screen.router.currentRoute.value.path).toContain('/1501/roster/confirm/')
})

it('uses prepaid trades if there are exactly enough, and nothing stays chosen after that', async () => {
  const screen = await open('google', ['B1', 'B2', 'B3'])
  expect([choiceOf(screen), screen.prepaid.value]).toEqual(['prepaid', 3])
  await screen.pay()
  expect([screen.prepaid.value, screen.pending.value, screen.canPay.value]).toEqual([0, [], false])
  expect(screen.router.currentRoute.value.path).toContain('/1501/roster/confirm/')
})

it('suggests a certificate for more trades than are prepaid, and cancels only the trade that was tapped', async () => {
  const screen = await open('google', ['B1', 'B2', 'B3', 'B4'])
  expect(choiceOf(screen)).toBe('tradecert')
  const leave = vi.spyOn(screen.router, 'replace')
  screen.cancelTrade(screen.pending.value[0]!)
  expect(screen.pending.value.map(({ id }) => id)).toEqual(['B2', 'B3', 'B4'])
  // The screen stays open for the other trades.
  expect(leave).not.toHaveBeenCalled()
})

it('buys as many single trades as the member has asked for', async () => {
  const screen = await open('iphone', ['B1', 'B2', 'B3', 'B4'])
  useLoginService().getMember()!.trades = 0
  screen.openPurchase()
  const { price } = screen.offers.value!.single!
  screen.choosePurchase(screen.offers.value!.single!, 4)
  expect(screen.purchaseTitle.value).toBe(`4 trades for $${(4 * price).toFixed(2)}`)
  expect([screen.totals.value.price, screen.isPurchaseOpen.value]).toEqual([4 * price, false])
  vi.mocked(ask).mockResolvedValue('ok')
  await screen.pay(screen.ways.value[0])
  expect(phone.state.store.sold.map(({ quantity }) => quantity)).toEqual([4])
  expect(screen.router.currentRoute.value.path).toContain('/1501/roster/confirm/')
})

it('follows the calendar while it is open: trades become free, and then trading closes', async () => {
  const notices = vi.fn()
  listen('flash:message', notices)
  const screen = await open('google')
  const details = useGameService().getDetails()
  details.trading!.FREE = 'Y'
  broadcast('event:game')
  await nextTick()
  expect([choiceOf(screen), screen.canPay.value]).toEqual(['free', true])
  screen.openPurchase()
  delete details.trading
  broadcast('event:game')
  await nextTick()
  expect([screen.isPurchaseOpen.value, screen.canPay.value]).toEqual([false, false])
  expect(notices.mock.lastCall![0]).toMatchObject([{ text: 'Trading is closed.' }])
})

it('leads back to the lineup when the last trade is canceled, and doesn’t buy its trades for the next one', async () => {
  const screen = await open('google')
  screen.choosePurchase(screen.offers.value!.packs[0]!)
  const { id, player } = screen.pending.value[0]!
  screen.cancelTrade(screen.pending.value[0]!)
  await vi.waitFor(() => expect(screen.router.currentRoute.value.path).toBe('/member/team/1501/roster'))
  useTradeService().trade(id, player!)
  expect(choiceOf(screen)).toBe('prepaid')
})

it('opens the list of trades if none is pending', async () => {
  const { router } = await open('google', [])
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/member/trades/1501'))
})

it.each([
  [
    'prepaid trades',
    ['B1', 'B2', 'B3'],
    'trading',
    'Use prepaid trades (3) Use Free Trade Certificate (2)',
    'Use prepaid',
  ],
  [
    'a certificate',
    ['B1', 'B2', 'B3', 'B4'],
    'trading',
    'Use prepaid trades (3) (Not enough trades available) Use Free Trade Certificate (2)',
    'Use Free Trade Certificate (2)',
  ],
  [
    'free trades',
    ['B1', 'B2'],
    'free-trading',
    'Use free trades Use prepaid trades (3) Use Free Trade Certificate (2)',
    'Use free trades',
  ],
])('the page suggests to pay with %s', async (_, places, scene, ways, chosen) => {
  await pick('google', places, {}, scene)
  const page = await openPage('/member/trades/1501/payment', Payment, { teamId: '1501' })
  await vi.waitFor(() => expect(page.rows('[role=radiogroup]')).toEqual([`${ways} Add trades`]))
  expect(page.rows('[aria-checked=true]')).toEqual([expect.stringContaining(chosen)])
  expect(page.rows('[role=radio]:disabled')).toHaveLength(ways.includes('Not enough') ? 1 : 0)
})

it('the page lists who comes and who goes, and cancels the trade that was tapped', async () => {
  await pick('google', ['B2', 'B4'])
  const page = await openPage('/member/trades/1501/payment', Payment, { teamId: '1501' })
  const first = 'Out: Orme-Tallis, Jude $19.0 Latest News In: Grimsden, Ugo $7.0 Bye'
  const second = 'Out: Varrick, III, Alden $15.0 Latest News In: Tolland, Ike $7.5 Bye'
  await vi.waitFor(() =>
    expect(page.read()).toContain(`2 roster trades pending. ${first} ${second} Use prepaid`),
  )
  await page.tap('Cancel the trade for Tolland, Ike')
  expect(page.read()).toContain(`1 roster trade pending. ${first} Use prepaid`)

  // While the trades are saved, the page can't be changed, and a second tap does nothing.
  const release = game.holdReplies('finished.cgi')
  const button = page.find('Make Trades')!
  button.click()
  button.click()
  await nextTick()
  expect(page.rows('.trade-payment[inert] .trade-list')).toEqual([first])
  release()
  const { currentRoute } = page.router
  await vi.waitUntil(() => currentRoute.value.path.startsWith('/member/team/1501/roster/confirm/'))
  expect(game.sent.filter(({ path }) => path.endsWith('finished.cgi'))).toHaveLength(1)
})

it('the page lets nobody pay with trades or certificates that they don’t have', async () => {
  await pick('google', ['B1', 'B2'])
  useLoginService().updateTeam({ id: '1501', certificates: 0 })
  useLoginService().getMember()!.trades = 1
  const page = await openPage('/member/trades/1501/payment', Payment, { teamId: '1501' })
  await vi.waitUntil(() => page.find('Add trades'))
  expect(page.rows('[role=radio]:disabled')).toEqual([
    'Use prepaid trades (1) (Not enough trades available)',
    'Use Free Trade Certificate (0) (No certificates remaining)',
  ])
  expect(page.find('Make Trades')!.disabled).toBe(true)
})

it('the page charges a card exactly what the member has chosen, and the trades are made', async () => {
  await pick('samsung', ['B1', 'B2', 'B3', 'B4'])
  const page = await openPage('/member/trades/1501/payment', Payment, { teamId: '1501' })
  await vi.waitUntil(() => page.find('Add trades'))
  await page.tap('Add trades')
  await vi.waitUntil(() => page.find('20 trades for $40'))
  await page.tap('20 trades for $40')
  expect(page.read()).toContain('Use Free Trade Certificate (2) 20 trades for $40 Total: $40 Buy Trades')
  await page.tap('Buy Trades')
  await vi.waitUntil(() => cardQuestion.value)
  expect(cardQuestion.value!.question).toContain(
    'purchase 20 trades with your credit card and make the following trades?\n\n• "Alden Marsh" for "',
  )
  cardQuestion.value!.answer(card)
  await vi.waitUntil(() =>
    page.router.currentRoute.value.path.startsWith('/member/team/1501/roster/confirm/'),
  )
  // The member had 3 trades, has bought 20, and has used 4.
  expect([game.world.sales.at(-1)!.total, useLoginService().getMember()!.trades]).toEqual(['40.00', 19])
})
