/*
 * Checks the upgrade screen against a simulated game service, in a browser and on simulated
 * phones. Tests of the controller call open, which runs start, opens the screen and waits until it
 * is ready; they then choose offers, call pay and compare the promised price with the recorded
 * sale and with what the phone's store sold. Tests of the rendered page call start and openPage
 * instead. The variables phone, game and notices are shared and are filled by start, so a test has
 * to start before it reads them. Many tests change the simulated world or its replies midway, to
 * play another device, a lost connection or a changed price.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { broadcast, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { cardQuestion } from '@/components/payment/cards/askForCard'
import { useRegistrationPromoService } from '@/components/payment/offers/RegistrationPromoService'
import type { BasketOffer } from '@/components/payment/offers/useBasket'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone, type PhoneKind } from '../../../local/phone'
import { UPGRADE } from '../../../local/service/data/catalogue'
import type { World } from '../../../local/service/types'
import { openPage, openScreen } from '../../../tests/openScreen'
import { passSeconds } from '../../../tests/passSeconds'
import { card, payByCard } from '../../../tests/payByCard'
import { playAs } from '../../../tests/playAs'
import UpgradeTeam from './index.vue'
import { UpgradeTeamCtrl } from './UpgradeTeamCtrl'

// Vitest hoists these mocks above the imports, so the controller gets the replacements when it is
// loaded. With the real popup, a purchase would wait for a tap that never comes.
vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))
vi.mock('@/components/layout/AppWindow.vue', () => import('../../../tests/PlainWindow'))

/**
 * Undefined in a browser. Each start sets it again, so no test sees the phone of the one before.
 */
let phone: ReturnType<typeof installPhone> | undefined
let game: Awaited<ReturnType<typeof playAs>>
/**
 * Holds the texts of the latest message event, not a history: a later event replaces the list. An
 * empty list after a payment means that the member was told nothing.
 */
let notices: string[]

beforeEach(() => {
  notices = []
  // Answers a question with the last of its choices: for the keys cancel and buy, in this order,
  // the answer is buy. A test that needs another answer overrides this for one call.
  vi.mocked(ask).mockImplementation(async ({ choices }) => Object.keys(choices).at(-1) as never)
})
afterEach(() => usePaymentService().getStore()?.rest())

/**
 * Prepares a session without opening a screen. The store settings shape the phone's store, so they
 * have no effect in a browser. The listener for messages comes last, which keeps anything reported
 * during the start out of notices.
 */
async function start(
  user: string,
  teamId: string,
  kind: PhoneKind | 'browser',
  store = {},
  scene = 'trading',
) {
  phone = kind === 'browser' ? undefined : installPhone(kind, { store })
  game = await playAs(user, teamId, scene)
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  listen('flash:message', (messages) => {
    notices = messages.map((one) => String((one as { text: unknown }).text))
  })
}

/** Opens the screen "Upgrade" for this team, on a phone with a store or in a browser. */
async function open(user: string, teamId: string, kind: PhoneKind | 'browser', store = {}, scene?: string) {
  // An undefined scene makes start fall back to its default, trading.
  await start(user, teamId, kind, store, scene)
  const { screen, router } = await openScreen(`/member/upgrade/${teamId}`, UpgradeTeamCtrl, { teamId })
  // The offers are loaded without anybody waiting for them. A test that chose one earlier would
  // find an empty list.
  await vi.waitUntil(() => screen.status.value === 'ready')
  return { ...screen, router }
}

/** Taps "Purchase", and enters a card when the app asks for one. */
async function pay({ offer, pay }: Awaited<ReturnType<typeof open>>) {
  // The card is entered only while this payment runs; stop ends that, so that later questions stay
  // open for the test itself.
  const stop = payByCard()
  // An order that costs nothing needs no way to pay. Otherwise the first way on offer is taken.
  await pay(offer.totals.price ? offer.ways[0] : undefined)
  stop()
}

/**
 * The products that the phone's store has charged for, in the order of sale. Call it only in a
 * test with a phone, since there is no store state in a browser.
 */
const sold = () => phone!.state.store.sold.map(({ product }) => product)

it.each<[string, PhoneKind | 'browser', string, string, string[], number]>([
  ['Starter', 'browser', 'basic', '1602', ['R100127', 'T0010'], 45],
  ['Starter', 'google', 'basic', '1602', ['R100127', 'T0010'], 44.98],
  ['live statistics', 'browser', 'premium', '1514', ['R100127', 'A0014', 'T0010'], 55],
  ['live statistics', 'iphone', 'premium', '1514', ['R100127', 'A0014', 'T0010'], 54.97],
  ['Complete', 'browser', 'premium', '1513', ['A0014', 'T0010'], 35],
  ['Complete', 'amazon', 'premium', '1513', ['A0014', 'T0010'], 34.98],
  ['free trades', 'browser', 'premium', '1603', ['A0014'], 10],
  ['free trades', 'google', 'premium', '1603', ['A0014'], 9.99],
  ['Benchsafe', 'google', 'three', '1509', ['T0010'], 24.99],
])('a team with %s pays in full what the screen shows: %s', async (_, kind, user, id, skus, total) => {
  const screen = await open(user, id, kind)
  const { offer } = screen
  // Takes whatever the team is offered, so that the expected list also proves what it isn't
  // offered. The trades are chosen for the team with free trades as well, where the choice must
  // add nothing to the total.
  for (const row of offer.packages) offer.choosePackage(row.offer.id)
  for (const addon of offer.addons) offer.chooseAddon(addon.id)
  offer.chooseTrades('T0010')
  expect([offer.totals.price, screen.canPay.value]).toEqual([total, true])
  await pay(screen)
  // The service records the total as text, such as 20.00, hence the conversion before the
  // comparison.
  const { total: recorded, items } = game.world.sales.at(-1)!
  expect([Number(recorded), items.map(({ sku }) => sku)]).toEqual([total, skus])
  // This screen is kept. With the same trades still chosen, the next order would buy them again.
  expect(offer.totals.price).toBe(0)
  // Store products are compared by the last part of their dotted names, in capitals. A name
  // without a dot counts as a whole: a0014 becomes A0014.
  if (phone) expect(sold().map((name) => name.split('.').at(-1)!.toUpperCase())).toEqual(skus)
})

// The screen still holds the old offer when the member pays. The purchase has to be stopped by the
// terms that are loaded again just before the charge.
it('Benchsafe is neither offered nor charged again, wherever the member bought it', async () => {
  const screen = await open('rich', '1519', 'google')
  const { offer } = screen
  offer.chooseAddon('14')
  // The member buys Benchsafe for the team on another device.
  game.world.teams.get('1519')!.protected = true
  passSeconds()
  await pay(screen)
  expect([notices, sold()]).toEqual([['Already owned: Benchsafe'], []])
  // The refused order also updates the screen: Benchsafe is gone from the offers, and nothing is
  // left to pay.
  expect([offer.addons, offer.totals.price]).toEqual([[], 0])
})

// Each row changes one fact in the simulated world and names the message that the member must then
// see.
it.each<[string, (world: World) => void, string]>([
  [
    'the team was upgraded on another device',
    ({ teams }) => (teams.get('1602')!.code = 'C'),
    'This team has been upgraded already.',
  ],
  [
    'the team belongs to somebody else',
    ({ teams }) => (teams.get('1602')!.member = null),
    'This team is no longer yours.',
  ],
  [
    'the member has moved to a barred state',
    ({ members, teams }) => (members.get(teams.get('1602')!.member!)!.state = 'AZ'),
    'Access restricted. This package is not available in your state or country.',
  ],
  [
    'upgrades have closed earlier than announced',
    ({ switches }) => (switches.upgrade = false),
    'Team upgrades are not available at this time.',
  ],
])('the phone’s store charges nothing if %s', async (_, change, reason) => {
  // The package is chosen while it is still allowed, and the change follows. So the check at the
  // time of payment is tested, not the one that builds the list of offers.
  const screen = await open('basic', '1602', 'google')
  screen.offer.choosePackage('100127')
  change(game.world)
  passSeconds()
  await pay(screen)
  // An empty list of sold products matters as much as the message: a refusal after the charge
  // would come too late.
  expect([notices, sold()]).toEqual([[reason], []])
})

// The season pass is used up without a store product, which is why its list of sold products is
// empty.
it.each<[string, string, string, (offer: BasketOffer) => unknown, string[]]>([
  ['Benchsafe', 'rich', '1519', ({ chooseAddon }) => chooseAddon('14'), ['a0014']],
  ['an upgrade with a season pass', 'pass', '1515', ({ choosePackage }) => choosePackage('seasonpass'), []],
])('after the lost reply to %s, the same order is confirmed', async (_, user, team, choose, products) => {
  const screen = await open(user, team, 'google')
  choose(screen.offer)
  // Disturbs just the request that confirms the order. The first payment therefore ends without a
  // confirmation, although the store has already charged for Benchsafe.
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'lost' : undefined)
  await pay(screen)
  game.trouble.with = undefined
  await pay(screen)
  expect(screen.router.currentRoute.value.path).toContain(`/${team}/roster/confirm/`)
  // Two payments, but one product: the second try finishes the first order instead of buying
  // again.
  expect(sold()).toEqual(products)
})

it('an upgraded team gets its new offers at once', async () => {
  const screen = await open('basic', '1602', 'browser')
  // A Starter team gets no add-ons, because Benchsafe is for teams that have the package already.
  expect(screen.offer.addons).toEqual([])
  screen.offer.choosePackage('100127')
  await pay(screen)
  // The new package code makes the controller load the offers once more. Nobody awaits that load,
  // so the test has to poll for its result.
  await vi.waitFor(() => expect(screen.offer.addons.map(({ name }) => name)).toEqual(['Benchsafe']))
  expect(screen.offer.packages).toEqual([])
})

// The box score is the next screen only while there is scoring and no trading. If the team can be
// changed, the roster comes first.
it.each([
  ['live', 'boxscore'],
  // During flex trading, the member can pick golfers for their better team at once.
  ['flex', 'roster'],
])('after an upgrade in the scene "%s", the screen "%s" confirms it', async (scene, next) => {
  const screen = await open('basic', '1602', 'browser', {}, scene)
  screen.offer.choosePackage('100127')
  await pay(screen)
  // Given a string, toMatch looks for it anywhere in the path, so the confirmation number at the
  // end may vary.
  expect(screen.router.currentRoute.value.path).toMatch(`/member/team/1602/${next}/confirm/`)
})

// Benchsafe stays chosen during the refresh, and the total follows its new price from 10 to 12.
it('a refresh shows new prices, and Cancel empties the cart', async () => {
  const screen = await open('rich', '1519', 'browser')
  screen.offer.chooseAddon('14')
  expect(screen.offer.totals.price).toBe(10)
  // From here on, this answer replaces the one that the simulated service would give for the
  // offers.
  game.replies['upgrade/'] = { registration: { addon: [{ id: '14', name: 'Benchsafe', price: 12 }] } }
  await screen.doRefresh()
  expect(screen.offer.totals.price).toBe(12)
  screen.cancelUpgrade()
  expect(screen.offer.totals.price).toBe(0)
})

it('a season pass is offered to a team that can use it', async () => {
  const { offer } = await open('pass', '1515', 'browser')
  // Nobody has tapped anything: the first load chooses a package that the member already owns.
  expect(offer.choice.package?.id).toBe('seasonpass')
  useLoginService().updateTeam({ id: '1515', code: 'C' })
  // There is no waiting here on purpose. Offers and choice are derived from the team, so they must
  // change together with its code, without another load.
  expect([offer.packages, offer.choice.package]).toEqual([[], undefined])
})

// The store leaves the purchase waiting, as when somebody else has to approve it. Until then the
// order isn't done, and the trades remain chosen.
it('trades that are approved late don’t stay chosen, or the next order would buy them again', async () => {
  const screen = await open('rich', '1519', 'iphone', { next: ['waiting'] })
  screen.offer.chooseTrades('T0010')
  // Replaces the default answer for the next question only.
  vi.mocked(ask).mockResolvedValueOnce('cancel' as never)
  await pay(screen)
  expect(screen.offer.choice.trades?.sku).toBe('T0010')
  // The approval arrives after pay has returned, so the choice has to be cleared without any
  // action on the screen.
  phone!.store.approve()
  await vi.waitFor(() => expect(screen.offer.choice.trades).toBeUndefined())
})

// The store cancels the first product, Benchsafe, and sells the second, the trades.
it('trades that were sold beside a canceled purchase don’t stay chosen once the member has got them', async () => {
  const screen = await open('rich', '1519', 'iphone', { next: ['canceled', 'bought'] })
  screen.offer.chooseAddon('14')
  screen.offer.chooseTrades('T0010')
  await pay(screen)
  // The trades are paid for but not yet given to the member. They are still shown as chosen, yet
  // the total names only the 9.99 for Benchsafe, so they can't be charged twice.
  expect([sold(), screen.offer.choice.trades?.sku, screen.offer.totals.price]).toEqual([
    ['com.qorvanta.golf.razevivez.T0010'],
    'T0010',
    9.99,
  ])
  // Moves to another screen, and the trades are delivered there: the member's 20 become 30.
  location.hash = '#/member/teams'
  broadcast('screen:changed')
  await vi.waitFor(() => expect(useLoginService().getMember()!.trades).toBe(30))
  // Benchsafe was never bought, so it remains in the cart at 9.99.
  expect([screen.offer.choice.trades, screen.offer.totals.price]).toEqual([undefined, 9.99])
})

// The store lacks a product for trades, and the screen then works without a cart. Here buy pays at
// once, where it would do nothing beside a cart.
it('without a cart, a tap buys the tapped offer, also after a canceled purchase', async () => {
  const { offer, buy } = await open('rich', '1519', 'google', { lacks: ['T0001'], next: ['canceled'] })
  const tap = () => offer.chooseAddon('14') && buy()
  tap()
  // While the first purchase is open, a second tap isn't accepted. In tap, the false also keeps
  // buy from being called.
  expect(offer.chooseAddon('14')).toBe(false)
  await vi.waitFor(() => expect(notices).toEqual(['Purchase canceled: Benchsafe']))
  // The message appears before the purchase has ended completely. A tap in between would be
  // refused like the one above.
  await vi.waitUntil(() => !offer.isBuying)
  tap()
  await vi.waitFor(() => expect(sold()).toEqual(['a0014']))
  // Lets the purchase end inside this test, so that it doesn't run on into the next one.
  await vi.waitUntil(() => !offer.isBuying)
})

// The columns are the kind of device, the price with the code, whether the code is taken, and the
// total afterwards. By card, 20 becomes 10. A phone's store can't charge a price of 10 for a
// product that costs 19.99 there, but a free package needs no charge at all.
it.each([
  ['lowers the price by card', 'browser', 10, true, 10],
  ['changes nothing where a phone’s store charges its own price, and is not kept', 'google', 10, false, 0],
  ['makes a package free at a phone’s store, too', 'google', 0, true, 0],
] as const)('a promo code %s', async (_, kind, price, isTaken, total) => {
  const { offer } = await open('basic', '1602', kind)
  expect(offer.takePromo({ code: 'UP10', pkgid: '100127', price, fantasybucks: 0 })).toBe(isTaken)
  // Both rows with a phone end at a total of 0. Only the first two values tell a free package from
  // an empty choice.
  expect([!!offer.basket.promo, !!offer.choice.package, offer.totals.price]).toEqual([
    isTaken,
    isTaken,
    total,
  ])
})

it.each([
  ['google', ['Benchsafe'], true],
  // In a browser, members pay for trades by card. People who review the app for a store must not see that.
  ['browser', [], false],
] as const)('a store’s reviewer on %s can buy %j', async (kind, addons, hasTrades) => {
  const { offer } = await open('reviewer', '1530', kind)
  expect([offer.addons.map(({ name }) => name), offer.hasTrades]).toEqual([addons, hasTrades])
})

// The code is valid when it is taken and expires before the payment. The first order is refused,
// and the renewed price of 20 has to be visible before the member tries again.
it('a promo code that has expired is removed, so that the next try is an order at the usual price', async () => {
  const screen = await open('basic', '1602', 'browser')
  const { offer } = screen
  // The app caches the server's answer, but after a refused order it has to ask again.
  offer.takePromo(await useRegistrationPromoService().verify('UP10', 'upgrade'))
  expect(offer.totals.price).toBe(10)
  game.world.switches.promos = 0
  await pay(screen)
  await vi.waitFor(() => expect(offer.totals.price).toBe(20))
  await pay(screen)
  expect(game.world.sales.at(-1)).toMatchObject({ total: '20.00', teamid: '1602' })
})

/**
 * Builds the description of the package as it reads on the page. A certificate counts for $18: two
 * make 36, four make 72.
 */
const certificates = (count: string, value: number) =>
  `Live Statistics, ${count} Full-Team Trade Certificates (a $${value} value!), ` +
  'Premium Internet Reports and Big League Cash Prizes .'
const packages = 'What services would you like for your team?'
const addons = 'Get an edge over the competition! Benchsafe℠ –'
const trades =
  'Would you like to add trades now? Add Trades You may add trades now or at any time during the season.'
const rules = 'No purchase necessary. See rules for details.'
/**
 * A pattern, because the address of the web site stands in the middle of the sentence.
 */
const elsewhere = /Upgrade your team online at .+ or call us toll free at/
const closed = 'Refresh There is nothing to buy at this time.'

// The second column holds the arguments of start. Where store or scene is left out, its default
// applies. An expected string has to occur in the text of the page, and a pattern has to match it.
it.each([
  [
    'a Starter team',
    ['basic', '1602', 'browser'],
    `${packages} Upgrade to Live Stats for $20 ${certificates('Two', 36)} Got a promo code? ${trades} ${rules} Cancel Upgrade`,
  ],
  [
    'a Starter team whose member has a season pass',
    ['pass', '1515', 'browser'],
    `${packages} Use my "Season Pass" subscription ${certificates('Two Four', 72)} Upgrade to Live Stats for $20`,
  ],
  [
    'a Complete team',
    ['premium', '1513', 'browser'],
    `${addons} $10 (What is Benchsafe?) ${trades} Cancel Save`,
  ],
  ['a team with Benchsafe', ['three', '1509', 'browser'], `Refresh ${trades} Cancel Save`],
  [
    'a team with free trades',
    ['premium', '1603', 'iphone'],
    `Refresh ${addons} $9.99 (What is Benchsafe?) Cancel Save`,
  ],
  [
    'a team on a phone whose store lacks the upgrade',
    ['basic', '1602', 'amazon', { lacks: [UPGRADE] }],
    elsewhere,
  ],
  ['a team in a state without sales', ['blocked', '1527', 'browser'], closed],
  ['a team after the season', ['rich', '1519', 'browser', {}, 'off-season'], closed],
] as const)('%s sees exactly what it can buy', async (_, [user, teamId, kind, store, scene], text) => {
  await start(user, teamId, kind, store, scene)
  const { read } = await openPage(`/member/upgrade/${teamId}`, UpgradeTeam, { teamId })
  await vi.waitFor(() => expect(read()).toMatch(text))
})

it('while the offers can’t be loaded, the screen says so, and loads them once online', async () => {
  await start('basic', '1602', 'iphone')
  // Set before the page opens, so that its very first load fails and there are no earlier offers
  // to fall back on.
  game.trouble.with = (path) => (path.endsWith('upgrade/') ? 'dropped' : undefined)
  const { read } = await openPage('/member/upgrade/1602', UpgradeTeam, { teamId: '1602' })
  await vi.waitFor(() => expect(read()).toContain("The upgrades can't be loaded now. Try Again"))
  // The connection has to work again before the event is sent, since the event triggers a single
  // new load.
  game.trouble.with = undefined
  broadcast('app:online')
  await vi.waitFor(() => expect(read()).toContain('Upgrade to Live Stats for $19.99'))
})

it('a member pays the price of their promo code, even if the first card is declined', async () => {
  // The member starts with team 1541 selected, but upgrades team 1602. The last check of this test
  // depends on that difference.
  await start('basic', '1541', 'browser')
  // Has to be set before the page opens: the link to enter a code is shown only if the loaded
  // terms count at least one promo.
  game.world.switches.promos = 1
  const page = await openPage('/member/upgrade/1602', UpgradeTeam, { teamId: '1602' })
  await vi.waitUntil(() => page.find('Got a promo code?'))
  expect(page.find('Upgrade')!.disabled).toBe(true)
  await page.tap('Got a promo code?')
  await vi.waitUntil(() => page.read().includes('Enter Promo'))
  // A wrong code must leave the window open for another try. The right one is typed in small
  // letters and still counts as UP10.
  await page.enter('nothing')
  await vi.waitUntil(() => page.read().includes('Invalid code provided.'))
  await page.enter('up10')
  await vi.waitUntil(() => page.read().includes('Total: $10'))
  expect(page.read()).toContain('Upgrade to Live Stats for $20 $10 Live Statistics')
  expect(page.read()).not.toContain('Enter Promo')

  // The first verification number is declined, the second accepted. Both rounds run through the
  // same steps, so the price with the code has to survive the refusal.
  for (const creditcardverif of ['222', '111']) {
    await page.tap('Purchase')
    await vi.waitUntil(() => cardQuestion.value)
    expect(cardQuestion.value).toMatchObject({
      button: 'Upgrade Team',
      question: expect.stringContaining('upgrade this team with your credit card?\n\nTotal: $'),
    })
    cardQuestion.value!.answer({ ...card, creditcardverif })
    // After a refusal, the app checks the code again.
    await vi.waitUntil(() => page.find('Purchase') || page.find('Save'))
    // Lets callbacks that are already due run first, so that the next tap doesn't meet a screen
    // that is still changing.
    await new Promise(setImmediate)
  }
  const { currentRoute } = page.router
  await vi.waitUntil(() => currentRoute.value.path.startsWith('/member/team/1602/roster/confirm/'))
  expect(game.world.sales.at(-1)).toMatchObject({ total: '10.00', promo: 'UP10', teamid: '1602' })
  // The next screens are about the upgraded team, not about the one that was selected before.
  expect(useLoginService().getSelectedTeam()?.id).toBe('1602')
})

// Again a store without trades, so that a tap on Benchsafe buys it at once. Two pages for two
// teams of the same member are open side by side.
it('only the team that Benchsafe was bought for sees that it is paid for', async () => {
  await start('premium', '1513', 'google', { lacks: ['T0001'] })
  const openTeam = (teamId: string) => openPage(`/member/upgrade/${teamId}`, UpgradeTeam, { teamId })
  const [team, other] = [await openTeam('1513'), await openTeam('1543')]
  await vi.waitUntil(() => team.find('Benchsafe') && other.find('Benchsafe'))
  // The store charges, but the service never hears of it. The purchase is then paid for and not
  // yet given to the team.
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  await team.tap('Benchsafe')
  await vi.waitFor(() => expect(team.read()).toContain('Already Purchased. Tap to Use.'))
  expect(other.read()).not.toContain('Already Purchased')
  game.trouble.with = undefined
  // A tap while the order book is still working on the first try might not count.
  await vi.waitUntil(() => !useOrderBook().busy)
  await team.tap('Benchsafe')
  await vi.waitFor(() => expect(useLoginService().getTeam('1513')!.protected).toBe(true))
  // The second tap used the purchase that was already paid for: the store has sold Benchsafe once.
  expect(sold()).toEqual(['a0014'])
})

it('a member pays for Benchsafe by card, and for trades with Fantasy Bucks', async () => {
  await start('rich', '1519', 'browser')
  const { addon } = await useGameService().getUpgradePackages(useLoginService().getTeam('1519')!)
  // Changes the loaded record itself. The page shows the former price because it gets the same
  // record when it loads its offers.
  addon![0]!.original = 15
  const page = await openPage('/member/upgrade/1519', UpgradeTeam, { teamId: '1519' })
  await vi.waitUntil(() => page.find('Benchsafe'))
  expect(page.rows('ion-title')).toEqual([expect.stringContaining(useLoginService().getTeam('1519')!.name!)])
  // The former price is crossed out.
  expect(page.read()).toContain('Benchsafe℠ – $15 $10 (What is Benchsafe?)')
  expect(page.rows('s')).toEqual(['$15'])
  // A member without a season pass starts with nothing chosen.
  expect(page.rows('[aria-checked=true]')).toEqual([])
  await page.tap('Benchsafe')
  expect(page.rows('[aria-checked=true]')).toEqual(['Benchsafe℠ – $15 $10'])
  await page.tap('Add Trades')
  await vi.waitUntil(() => page.find('20 trades for 6,000 FB$'))
  await page.tap('20 trades for 6,000 FB$')
  // The window with the trades has closed.
  expect(page.find('10 trades for')).toBeUndefined()
  expect(page.read()).toContain('Would you like to add trades now? 20 trades for 6,000 FB$ You may')
  // The two currencies are listed side by side, never added up. Paying for the trades takes the
  // member from 6,500 FB$ to 500.
  expect(page.read()).toContain('Total: $10 + 6,000 FB$ Purchase')
  await page.tap('Purchase')
  await vi.waitUntil(() => cardQuestion.value)
  cardQuestion.value!.answer(card)
  // Benchsafe comes with five trades.
  await vi.waitFor(() =>
    expect(useLoginService().getMember()).toMatchObject({ trades: 45, fantasybucks: 500 }),
  )
  // The recorded total covers the part paid by card. The trades for Fantasy Bucks don't appear in
  // it.
  expect(game.world.sales.at(-1)!.total).toBe('10.00')
})

// WA is restricted, which bars the package with code M but not the one with code C. AZ is blocked,
// which bars both.
it.each([
  ['a high stakes package', 'M', 'WA', false],
  ['another package', 'C', 'WA', true],
  ['any package', 'C', 'AZ', false],
])('sells %s (%s) to a phone that is in %s: %s', async (_, code, state, isSold) => {
  await start('basic', '1602', 'google')
  // The app can find out where the phone is only with this permission and with geocoding switched
  // on.
  phone!.state.locationPermission = 'granted'
  useSettingsService().geocode = true
  game.replies['findlocation.cgi'] = { location: { state, country: 'US' } }
  const upgrade = { id: '100127', name: 'Upgrade', code, price: 20 }
  game.replies['upgrade/'] = { registration: { package: [upgrade], restricted: ['WA'], blocked: ['AZ'] } }
  const { screen } = await openScreen('/member/upgrade/1602', UpgradeTeamCtrl, { teamId: '1602' })
  await vi.waitUntil(() => screen.offer.packages.length)
  // The choice succeeds in each of the rows, because the offers are checked against the member's
  // address. The place of the phone is looked up during the payment.
  screen.offer.choosePackage('100127')
  await screen.pay('Google')
  expect([notices, sold()]).toEqual(
    isSold
      ? [[], ['r100127']]
      : [['Access restricted. This package is not available in your state or country.'], []],
  )
})

// The store has no upgrade to sell, so the screen names the web site instead, and a tap on its
// address opens it.
it('shows at once what the member has bought on the web site', async () => {
  await start('basic', '1602', 'google', { lacks: [UPGRADE] })
  const page = await openPage('/member/upgrade/1602', UpgradeTeam, { teamId: '1602' })
  await vi.waitUntil(() => page.find('localhost'))
  await page.tap('localhost')
  const { windows } = phone!.shown
  await vi.waitUntil(() => windows.length === 1)
  // The window with the upgrade page opens only after the first one has loaded.
  windows[0]!.load()
  await vi.waitUntil(() => windows.length === 2)
  expect(windows[1]!.address).toContain('/golf/razevivez/team/1602/upgrade/?a=')
  // Stands for a purchase on the web site. The app learns of it when the window closes, without a
  // refresh by the member.
  game.world.teams.get('1602')!.protected = true
  windows[1]!.close()
  await vi.waitFor(() => expect(useLoginService().getTeam('1602')!.protected).toBe(true))
})

// The box score needs a scene with scoring and without trading, and a team that follows the
// scoring. The Starter team fails the second condition, the last row the first.
it.each([
  ['a Starter team', 'basic', '1602', 'live', 'roster'],
  ['a Complete team', 'rich', '1519', 'live', 'boxscore'],
  ['a Complete team', 'rich', '1519', 'trading', 'roster'],
])('"Cancel" leads %s back to its first screen: %s %s, %s', async (_, user, teamId, scene, screen) => {
  await start(user, teamId, 'browser', {}, scene)
  const { router, find, tap } = await openPage(`/member/upgrade/${teamId}`, UpgradeTeam, { teamId })
  await vi.waitUntil(() => find('Cancel'))
  await tap('Cancel')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(`/member/team/${teamId}/${screen}`))
})
