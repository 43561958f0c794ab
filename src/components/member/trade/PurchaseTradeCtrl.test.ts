import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { cardQuestion } from '@/components/payment/cards/askForCard'
import { bucksPacks } from '@/components/payment/offers/offersFor'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone, type PhoneKind } from '../../../../local/phone'
import { openPage, openScreen } from '../../../../tests/openScreen'
import { passSeconds } from '../../../../tests/passSeconds'
import { card } from '../../../../tests/payByCard'
import { playAs } from '../../../../tests/playAs'
import PurchaseTrades from './index.vue'
import { PurchaseTradeCtrl } from './PurchaseTradeCtrl'

vi.mock('@/components/layout/popup')

let phone: ReturnType<typeof installPhone>

beforeEach(() => void vi.mocked(ask).mockResolvedValue('cancel'))
afterEach(() => usePaymentService().getStore()?.rest())

async function start(user: string, team: string, kind: PhoneKind | 'browser', store = {}, scene = 'trading') {
  if (kind !== 'browser') phone = installPhone(kind, { store })
  const game = await playAs(user, team, scene)
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  return game
}

/** Opens the screen "Add Trades" while this team is selected. */
async function open(user: string, team: string, kind: PhoneKind, store = {}) {
  await start(user, team, kind, store)
  const { screen } = await openScreen('/member/purchase', PurchaseTradeCtrl)
  await vi.waitUntil(() => screen.offers.value)
  return screen
}

const member = () => useLoginService().getMember()!

it('sells trades once for each tap, also while a Basic team is selected that can’t use them', async () => {
  const screen = await open('three', '1540', 'google')
  expect(screen.sitePath.value).toBe('/golf/razevivez/team/1509/upgrade/')
  await screen.choose(screen.offers.value!.packs[0]!)
  await screen.pay('Google')
  expect([member().trades, screen.choice.value.trades]).toEqual([11, undefined])
})

it('sells as many single trades as the member has chosen', async () => {
  const screen = await open('rich', '1519', 'iphone')
  const before = member().trades
  await screen.choose(screen.offers.value!.single!, 5)
  if (screen.offers.value!.isCart) await screen.pay(screen.ways.value[0])
  expect(member().trades - before).toBe(5)
})

it('shows new prices after a refresh, also for the trades that are chosen', async () => {
  const { replies } = await start('rich', '1519', 'browser')
  const { screen } = await openScreen('/member/purchase', PurchaseTradeCtrl)
  await vi.waitUntil(() => screen.offers.value)
  await screen.choose(screen.offers.value!.packs[0]!)
  expect(screen.totals.value.price).toBe(25)
  replies['upgrade/'] = { registration: { trades: [{ package: 10, price: 30 }] } }
  await screen.doRefresh()
  expect(screen.totals.value.price).toBe(30)
})

it('asks for no card until the member has seen that the price has risen', async () => {
  const { replies } = await start('rich', '1519', 'browser')
  const { screen } = await openScreen('/member/purchase', PurchaseTradeCtrl)
  await vi.waitUntil(() => screen.offers.value)
  await screen.choose(screen.offers.value!.packs[0]!)
  replies['upgrade/'] = { registration: { trades: [{ package: 10, price: 30 }] } }
  passSeconds()
  await screen.pay('Web')
  expect([cardQuestion.value, screen.totals.value.price]).toEqual([undefined, 30])
  // A second tap that comes too soon does nothing.
  await screen.pay('Web')
  passSeconds()
  void screen.pay('Web')
  await vi.waitUntil(() => cardQuestion.value)
  cardQuestion.value!.answer()
})

it('doesn’t keep trades chosen that are approved late, or the next order would buy them again', async () => {
  const screen = await open('rich', '1519', 'iphone', { next: ['waiting'] })
  await screen.choose(screen.offers.value!.packs[0]!)
  await screen.pay(screen.ways.value[0])
  expect(screen.choice.value.trades?.sku).toBe('T0010')
  phone.store.approve()
  await vi.waitFor(() => expect(screen.choice.value.trades).toBeUndefined())
})

it('asks before a single tap spends Fantasy Bucks', async () => {
  const screen = await open('exact', '1518', 'google', { lacks: ['T0001'] })
  await screen.choose(bucksPacks[0]!)
  expect(member()).toMatchObject({ trades: 2, fantasybucks: 3200 })
  vi.mocked(ask).mockResolvedValue('ok')
  await screen.choose(bucksPacks[0]!)
  expect(member()).toMatchObject({ trades: 12, fantasybucks: 0 })
})

it('shows what trades cost, and charges a card exactly that', async () => {
  const { world } = await start('exact', '1518', 'browser')
  const { trades } = await useGameService().getUpgradePackages(useLoginService().getSelectedTeam()!)
  trades!.find(({ package: count }) => Number(count) === 20)!.original = 50
  const { router, read, find, tap, enter } = await openPage('/member/purchase', PurchaseTrades)
  await vi.waitUntil(() => find('10 trades'))
  const packs = '10 trades for $25 20 trades for $50 $40 50 trades for $90 100 trades for $175'
  const forBucks =
    'Or, use your Fantasy Buck$ Available: 3,200 FB$ ' +
    '10 trades for 3,200 FB$ 20 trades for 6,000 FB$ (Not enough Fantasy Bucks)'
  const title = 'Purchase additional trades?'
  const untouched = `${title} ${packs} Individual trades at $3 ea. ${forBucks} Buy Trades`
  expect(read()).toContain(untouched)
  const isDisabled = ['Buy Trades', '10 trades for 3,200', '20 trades for 6,000'].map(
    (name) => find(name)!.disabled,
  )
  expect(isDisabled).toEqual([true, false, true])

  await tap('10 trades for 3,200 FB$')
  expect(read()).toContain('Total: 3,200 FB$ Buy Trades')
  await tap('Individual trades')
  await enter('101')
  expect(read()).toContain('A number from 1 to 100')
  await enter('5')
  await vi.waitUntil(() => !find('Buy Trades')!.disabled)
  expect(read()).toContain(`${packs} 5 trades for $15 ${forBucks} Total: $15 Buy Trades`)

  await tap('Buy Trades')
  await vi.waitUntil(() => cardQuestion.value)
  expect(cardQuestion.value).toMatchObject({
    button: 'Purchase Trades',
    question: 'Are you sure you want to purchase 5 trades with your credit card?\n\nTotal: $15',
  })
  cardQuestion.value!.answer(card)
  await vi.waitUntil(() => router.currentRoute.value.path.startsWith('/member/purchase/confirm/'))
  expect([world.sales.at(-1)!.total, member().trades, cardQuestion.value]).toEqual(['15.00', 7, undefined])
  expect(read()).toContain(untouched)
})

const bucks = (balance: string, more: string) =>
  `Refresh Use Fantasy Buck$ Available: ${balance} FB$ 10 trades for 3,200 FB$ ${more}`

it.each([
  ['can buy trades only for Fantasy Bucks', 'exact', '1518', bucks('3,200', '20 trades')],
  ['has too few Fantasy Bucks', 'poor', '1517', 'There is nothing to buy at this time.'],
  ['reviews the app for a store', 'reviewer', '1530', bucks('0', '(Not enough Fantasy Bucks)')],
])('while trades aren’t sold for money, a member who %s sees that', async (_, user, team, text) => {
  await start(user, team, 'browser')
  if (user !== 'reviewer') delete useGameService().getDetails().upgrade
  const { read } = await openPage('/member/purchase', PurchaseTrades)
  await vi.waitFor(() => expect(read()).toMatch(text))
})

it('asks for no more single trades than the phone’s store sells at once', async () => {
  await start('rich', '1519', 'iphone')
  const { read, find, tap, enter } = await openPage('/member/purchase', PurchaseTrades)
  await vi.waitUntil(() => find('Individual trades at $2.99 ea.'))
  await tap('Individual trades')
  await enter('11')
  expect(read()).toContain('A number from 1 to 10')
  await enter('10')
  await vi.waitFor(() => expect(read()).toContain('Total: $29.90 Buy Trades'))
})

it('keeps the trades chosen until the game has the order, and charges for them only once', async () => {
  const { trouble } = await start('rich', '1519', 'google')
  const { screen } = await openScreen('/member/purchase', PurchaseTradeCtrl)
  await vi.waitUntil(() => screen.offers.value)
  await screen.choose(screen.offers.value!.packs[0]!)
  trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  await screen.pay('Google')
  expect([screen.choice.value.trades?.sku, screen.totals.value.price]).toEqual(['T0010', 0])
  trouble.with = undefined
  await screen.pay('Google')
  expect([member().trades, phone.state.store.sold.length, screen.choice.value]).toEqual([30, 1, {}])
})

it('sells trades for Fantasy Bucks weeks before the season, and none for money', async () => {
  await start('rich', '1519', 'browser', {}, 'announced')
  const { screen } = await openScreen('/member/purchase', PurchaseTradeCtrl)
  await vi.waitUntil(() => screen.offers.value)
  await screen.choose(bucksPacks[0]!)
  passSeconds()
  await screen.pay()
  expect([member().trades, screen.offers.value!.packs]).toEqual([30, []])
})

it('sells trades to the member even if the selected team has just been given away', async () => {
  const { world } = await start('three', '1509', 'google')
  const { screen } = await openScreen('/member/purchase', PurchaseTradeCtrl)
  await vi.waitUntil(() => screen.offers.value)
  await screen.choose(screen.offers.value!.packs[0]!)
  world.teams.get('1509')!.member = null
  passSeconds()
  await screen.pay('Google')
  expect([member().trades, phone.state.store.sold.length]).toEqual([11, 1])
})
