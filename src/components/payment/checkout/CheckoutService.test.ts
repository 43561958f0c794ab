import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { broadcast, forgetListeners, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { cardQuestion, typedCard } from '@/components/payment/cards/askForCard'
import { bucksPacks, offersFor, type Offers } from '@/components/payment/offers/offersFor'
import { memberId, NO_ROOM, useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { CheckoutRequest, Choice, Promo } from '@/components/payment/types'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { refusedNames } from '../../../../local/service/data/names'
import { addToGame, newTeam } from '../../../../local/service/world/registration'
import { passSeconds } from '../../../../tests/passSeconds'
import { playAs } from '../../../../tests/playAs'
import { useCheckoutService } from './CheckoutService'

const card = {
  creditcardname: 'Richard Hale',
  creditcardnumber: '4111111111111111',
  creditcardtype: 'VS',
  creditcardexp: '0539',
  creditcardverif: '111',
}

let game: Awaited<ReturnType<typeof playAs>>
let offers: Offers
let notices: unknown[]
const showNotices = (messages: unknown[]) =>
  void (notices = messages.map((one) => (one as { text: unknown }).text))

beforeEach(async () => {
  game = await playAs('rich', '1519', 'trading')
  await usePaymentService().init()
  const { trades, addon } = await useGameService().getUpgradePackages({ id: '1519' })
  offers = offersFor('packs', { trades, addons: addon })
  game.sent.length = 0
  notices = []
  listen('flash:message', showNotices)
})

type Wanted = Partial<Omit<CheckoutRequest, 'choice'>> & { choice?: Choice }

/**
 * Buys something, and answers the request for a card with `answer`. Also returns how often the app asked for a card.
 */
async function buy({ choice = {}, ...request }: Wanted, answer: typeof card | undefined = card) {
  let cards = 0
  const stop = setInterval(() => {
    if (!cardQuestion.value) return
    cards++
    Object.assign(typedCard, { number: card.creditcardnumber })
    cardQuestion.value.answer(answer)
  })
  const outcome = await useCheckoutService().pay({
    kind: 'packs',
    team: { id: '1519' },
    choice: () => choice,
    ...request,
  })
  clearInterval(stop)
  return { ...outcome, cards }
}

/** Restarts the app. The member stays signed in. `before` runs before the app looks for unfinished orders. */
async function restart(before = () => {}) {
  broadcast('app:paused')
  forgetListeners()
  setActivePinia(createPinia())
  listen('flash:message', showNotices)
  await vi.waitUntil(() => useSettingsService().started)
  await useGameService().load()
  before()
  await usePaymentService().init()
}

const owner = () => game.world.members.get(Number(useLoginService().getMember()!.id))!
const orders = () => game.sent.filter(({ path }) => /confirm|addsale/.test(path)).map(({ fields }) => fields)
const trades = () => useLoginService().getMember()!.trades
const sales = () => game.world.sales.length

it('charges a card once after two quick taps, and then forgets the card', async () => {
  const before = sales()
  const track = vi.spyOn(useAnalyticsService(), 'trackSale')
  const [first, second] = await Promise.all([
    buy({ choice: { trades: offers.single, quantity: 5 } }),
    buy({ choice: { trades: offers.packs[0] } }),
  ])
  expect(first).toMatchObject({ done: true, sale: { total: '15.00' } })
  expect(second.done).toBe(false)
  expect([sales() - before, trades()]).toEqual([1, 25])
  expect(track.mock.calls).toEqual([[expect.objectContaining({ total: '15.00' })]])
  expect(orders()).toEqual([
    expect.objectContaining({ ...card, numTrades: '3', paidtrades: '5', store: 'Web' }),
  ])
  expect(typedCard.number).toBe('')
  expect(JSON.stringify(localStorage)).not.toMatch(/creditcard|4111111111111111/)
})

it.each(['lost', 'empty'] as const)(
  'charges once when the reply is %s and the member taps again',
  async (fault) => {
    game.trouble.with = (path) => (path.endsWith('confirm') ? fault : undefined)
    const choice = { trades: offers.packs[0] }
    expect(await buy({ choice })).toMatchObject({ done: false, cards: 1 })
    expect(notices).toHaveLength(1)
    game.trouble.with = undefined
    expect(await buy({ choice })).toMatchObject({ done: true, cards: 0, sale: { total: '25.00' } })
    expect(trades()).toBe(30)
  },
)

it('keeps an order open if the reply has neither a sale nor an error', async () => {
  game.replies.confirm = { current: '' }
  expect(await buy({ choice: { trades: offers.packs[0] } })).toMatchObject({ done: false, refused: false })
  expect(useOrderBook().openOrders({ kind: 'packs', member: memberId() })).toHaveLength(1)
})

it('takes no other payment until it knows the result of an order with a lost reply', async () => {
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'lost' : undefined)
  await buy({ choice: { trades: offers.packs[0] } })
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  expect(await buy({ choice: { trades: offers.packs[1] } })).toMatchObject({ done: false, cards: 0 })
  expect(notices).toEqual(['Cannot access. Check network connection.'])
  game.trouble.with = undefined
  expect(await buy({ choice: { trades: offers.packs[1] } })).toMatchObject({ done: false, cards: 0 })
  expect(notices).toEqual(['Your last order was accepted after all. Check it before you buy more.'])
  expect(await buy({ choice: { trades: offers.packs[1] } })).toMatchObject({
    done: true,
    sale: { total: '40.00' },
  })
  expect(trades()).toBe(50)
})

it('keeps the transaction number of a declined order until it has been paid, and forgets the card at once', async () => {
  const choice = { trades: offers.packs[0] }
  expect(await buy({ choice }, { ...card, creditcardverif: '222' })).toMatchObject({ done: false })
  expect(notices).toEqual(['Your card was declined.'])
  expect(typedCard.number).toBe('')
  for (const _ of [1, 2]) expect((await buy({ choice })).done).toBe(true)
  const [first, second, third] = orders().map(({ transaction }) => transaction)
  expect([second === first, third === first, trades()]).toEqual([true, false, 40])
})

it('removes the notice about the last order when the member pays again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  listen('flash:message', (_, acknowledge) => acknowledge())
  $flash.error('Your card was declined.')
  // Wait a second, because the app keeps notices that have just appeared.
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  expect(await buy({ choice: { trades: offers.packs[0] } })).toMatchObject({ done: true })
  expect(notices).toEqual([])
})

it('charges Fantasy Bucks only once, and lets the member spend all that they have, but not more', async () => {
  const member = useLoginService().getMember()!
  member.fantasybucks = game.world.members.get(Number(member.id))!.fantasybucks = 6000
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'lost' : undefined)
  await buy({ choice: { trades: bucksPacks[1] } })
  game.trouble.with = undefined
  expect(await buy({ choice: { trades: bucksPacks[1] } })).toMatchObject({ done: true, cards: 0 })
  expect(useLoginService().getMember()).toMatchObject({ trades: 40, fantasybucks: 0 })
  await buy({ choice: { trades: bucksPacks[0] } })
  expect(notices.at(-1)).toBe('Not enough Fantasy Bucks available')
})

it('doesn’t take an order for Fantasy Bucks that never arrived for a recorded one', async () => {
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  await buy({ choice: { trades: bucksPacks[0] } })
  game.trouble.with = undefined
  expect(await buy({ choice: { trades: offers.packs[0] } })).toMatchObject({ done: false, cards: 0 })
  expect(notices).toEqual([
    'Your last order may still be accepted. Order the same again, or wait three minutes.',
  ])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await buy({ choice: { trades: offers.packs[0] } })).toMatchObject({ done: true, cards: 1 })
  expect(useLoginService().getMember()).toMatchObject({ trades: 30, fantasybucks: 6500 })
})

it('waits only three minutes for a lost order, even if the phone’s clock was five hours ahead', async () => {
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'], now: now + 5 * 3_600_000 })
  onTestFinished(() => void vi.useRealTimers())
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  await buy({ choice: { trades: bucksPacks[0] } })
  game.trouble.with = undefined
  vi.setSystemTime(now)
  expect((await buy({ choice: { trades: offers.packs[0] } })).done).toBe(false)
  vi.setSystemTime(now + 3 * 60_000)
  expect((await buy({ choice: { trades: offers.packs[0] } })).done).toBe(true)
})

it('asks for no second payment if the lineup was refused after the first one', async () => {
  const request = { kind: 'trades' as const, choice: { trades: offers.packs[0] } }
  const refuse = () => Promise.reject(new Error('Trading is closed.'))
  expect(await buy({ ...request, deliver: refuse })).toMatchObject({ done: false, sale: { total: '25.00' } })
  expect(notices).toEqual(['Trading is closed.'])
  const deliver = vi.fn(async () => undefined)
  expect(await buy({ ...request, choice: { means: 'prepaid' }, deliver })).toMatchObject({
    done: true,
    cards: 0,
  })
  expect(deliver).toHaveBeenCalledOnce()
  expect((await buy(request)).sale!.total).toBe('25.00')
  const [first, second, third] = orders().map(({ transaction }) => transaction)
  expect([second === first, third === first]).toEqual([true, false])
})

it('charges no card without a transaction number', async () => {
  game.replies['transaction.cgi'] = { error: 'Busy.' }
  expect(await buy({ choice: { trades: offers.packs[0] } })).toMatchObject({ done: false, cards: 0 })
  expect(notices).toEqual(['Cannot save. Try again later.'])
})

it('takes no second payment for a new team whose name was refused, even after another purchase', async () => {
  const { packages } = offersFor('team', useGameService().getDetails().registration!)
  const signUp = (teamname: string) =>
    buy({ kind: 'team', team: undefined, choice: { package: packages[0] }, details: { teamname } })
  expect(await signUp(refusedNames[0]!)).toMatchObject({ done: false, cards: 1, sale: { total: '19.95' } })
  expect(notices).toEqual([
    `"${refusedNames[0]}" is not available.`,
    'Your payment stands. The next try costs nothing.',
  ])
  await buy({ choice: { trades: offers.packs[0] } })
  const before = sales()
  expect(await signUp('Bunker Busters')).toMatchObject({ done: true, cards: 0, sale: { total: '19.95' } })
  expect([sales(), useLoginService().getMember()!.teams!.length]).toEqual([before, 2])
})

it('a team that one member has paid for isn’t given to another member', async () => {
  const { packages } = offersFor('team', useGameService().getDetails().registration!)
  const signUp = (teamname: string) =>
    buy({ kind: 'team', team: undefined, choice: { package: packages[0] }, details: { teamname } })
  const signIn = (user: string) =>
    useLoginService().login({ email: `${user}@example.com`, password: 'birdie18' })
  await signUp(refusedNames[0]!)
  await signIn('three')
  expect(await signUp('Three Putts')).toMatchObject({ done: true, cards: 1 })
  await signIn('rich')
  expect(await signUp('Bunker Busters')).toMatchObject({ done: true, cards: 0 })
})

it('buys a pack even if an earlier order with prepaid trades was saved in a lost reply', async () => {
  game.trouble.with = (path) => (path.includes('addsale') ? 'lost' : undefined)
  expect(await buy({ kind: 'trades', choice: { means: 'prepaid' } })).toMatchObject({ done: false })
  game.trouble.with = undefined
  expect(await buy({ kind: 'trades', choice: { trades: offers.packs[0] } })).toMatchObject({
    done: true,
    cards: 1,
    sale: { total: '25.00' },
  })
  expect(trades()).toBe(30)
})

it('tells that a pack was sold in a lost reply, if the member then saves trades without buying', async () => {
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'lost' : undefined)
  await buy({ choice: { trades: offers.packs[0] } })
  game.trouble.with = undefined
  expect(await buy({ kind: 'trades', choice: { means: 'prepaid' } })).toMatchObject({ done: true })
  expect(notices).toEqual(['Your last order was accepted after all. Check it before you buy more.'])
})

it('confirms an order also if the member has opened another screen meanwhile', async () => {
  const deliver = async () => void (location.hash = '#/member/news/game')
  expect(await buy({ choice: { trades: offers.packs[0] }, deliver })).toMatchObject({ done: true })
  expect(notices).toEqual([expect.stringMatching(/^Trades added. Confirmation #\d+$/)])
})

it('asks for no card after the member has left the screen', async () => {
  const choice = { trades: offers.packs[0] }
  const order = buy({ choice })
  location.hash = '#/member/teams'
  expect(await order).toMatchObject({ done: false, cards: 0 })
  // The same while the app prepares the order.
  const answer = game.holdReplies('transaction.cgi')
  const next = buy({ choice })
  await vi.waitUntil(() => game.sent.some(({ path }) => path.endsWith('transaction.cgi')))
  location.hash = '#/member/settings'
  broadcast('screen:changed')
  // They needn't wait for the answer.
  expect(await next).toMatchObject({ done: false, cards: 0 })
  answer()
  expect(await buy({ choice })).toMatchObject({ done: true, cards: 1 })
})

it.each([
  ['trades', 'trading', 'Trading is closed.'],
  ['packs', 'upgrade', 'Trades cannot be purchased at this time.'],
  ['upgrade', 'upgrade', 'Team upgrades are not available at this time.'],
  ['team', 'registration', 'Registration is closed.'],
] as const)(
  'charges nothing for "%s" once the game’s window "%s" has closed',
  async (kind, window, notice) => {
    const calendar = useGameService().getDetails()
    const { packages } = offersFor('team', calendar.registration!)
    const choice = {
      trades: { trades: offers.packs[0] },
      packs: { trades: offers.packs[0] },
      upgrade: { addons: offers.addons },
      team: { package: packages[0] },
    }[kind]
    const order = { kind, choice, details: { teamname: 'Bunker Busters' } }
    const open = calendar[window]
    Object.assign(calendar, {
      trading: undefined,
      next: undefined,
      upgrade: undefined,
      registration: undefined,
    })
    expect(await buy(order)).toMatchObject({ done: false, cards: 0 })
    expect([notices, orders()]).toEqual([[notice], []])
    // It doesn't matter whether the other windows are open.
    Object.assign(calendar, { [window]: open })
    expect(await buy(order)).toMatchObject({ done: true, cards: 1 })
  },
)

it('charges no card if the order has become impossible while the member typed', async () => {
  const renew = vi.fn().mockResolvedValueOnce(undefined)
  renew.mockRejectedValueOnce(new Error('Lineup selection has ended.'))
  expect(await buy({ choice: { trades: offers.packs[0] }, renew })).toMatchObject({ done: false, cards: 1 })
  expect([notices, orders()]).toEqual([['Lineup selection has ended.'], []])
})

it.each([
  [
    'the same team was signed up',
    () => void addToGame(game.world, { ...newTeam(game.world, owner(), 'Bunker Busters'), code: 'C' }),
    'You already have a team named "Bunker Busters". Tap again to add another.',
  ],
  [
    'a season pass was bought',
    () => void (owner().pass = { used: 0, renew: false, expires: 2e12 }),
    'You have a season pass now. Choose it to pay nothing.',
  ],
])(
  'says before the payment that %s on another device, and charges at the next tap',
  async (_, change, news) => {
    const { packages } = offersFor('team', useGameService().getDetails().registration!)
    const signUp = () =>
      buy({
        kind: 'team',
        team: undefined,
        choice: { package: packages.find(({ code }) => code === 'C') },
        details: { teamname: 'Bunker Busters' },
      })
    change()
    passSeconds()
    expect(await signUp()).toMatchObject({ done: false, cards: 0 })
    expect(notices).toEqual([news])
    passSeconds()
    expect(await signUp()).toMatchObject({ done: true, cards: 1 })
  },
)

it('charges nothing if the device can’t keep the order', async () => {
  vi.spyOn(useCacheService(), 'set').mockReturnValue(false)
  expect(await buy({ choice: { trades: offers.packs[0] } })).toMatchObject({ done: false })
  expect([notices, orders()]).toEqual([[NO_ROOM], []])
})

it('charges no card if the member has left the screen after they typed it', async () => {
  const leave = () => void (location.hash = '#/member/teams')
  const renew = vi.fn().mockResolvedValueOnce(undefined).mockImplementationOnce(leave)
  expect(await buy({ choice: { trades: offers.packs[0] }, renew })).toMatchObject({ done: false, cards: 1 })
  expect([notices, orders()]).toEqual([['Purchase canceled'], []])
})

it('takes no more Fantasy Bucks than the screen showed at the tap', async () => {
  let fantasybucks = 3200
  const { done } = await useCheckoutService().pay({
    kind: 'packs',
    team: { id: '1519' },
    choice: () => ({ trades: { ...bucksPacks[0]!, fantasybucks } }),
    renew: async () => void (fantasybucks = 6000),
  })
  expect([done, notices, orders()]).toEqual([false, ['The price has risen to 6,000 FB$.'], []])
})

it.each(['/confirm', '/transaction.cgi'])(
  'says that %s got no answer even after the connection is back',
  async (lost) => {
    const levels: unknown[] = []
    listen('flash:message', (messages) => levels.push(...messages))
    game.trouble.with = (path) => (path.endsWith(lost) ? 'lost' : undefined)
    await buy({ choice: { trades: offers.packs[0] } })
    expect(levels).toHaveLength(1)
    expect(levels[0]).not.toHaveProperty('untilOnline')
  },
)

it('lets the member type their card while a request hangs, and closes the window if the terms are worse', async () => {
  let refuse = (_: Error) => {}
  const answer = new Promise((_, reject) => (refuse = reject))
  const order = useCheckoutService().pay({
    kind: 'packs',
    team: { id: '1519' },
    choice: () => ({ trades: offers.packs[0] }),
    renew: () => answer,
  })
  await vi.waitUntil(() => cardQuestion.value)
  refuse(new Error('The price has risen to $30.'))
  expect(await order).toMatchObject({ done: false })
  expect([cardQuestion.value, notices, orders()]).toEqual([undefined, ['The price has risen to $30.'], []])
})

it('stops the order if the member signs out before their card is charged', async () => {
  const signOut = () => void useLoginService().logout()
  const renew = vi.fn().mockResolvedValueOnce(undefined).mockImplementationOnce(signOut)
  expect(await buy({ choice: { trades: offers.packs[0] }, renew })).toMatchObject({ done: false, cards: 1 })
  expect(orders()).toEqual([])
})

it('shows the result of a card order with a lost reply at the next start', async () => {
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'lost' : undefined)
  await buy({ choice: { trades: offers.packs[0] } })
  game.trouble.with = undefined
  const track = vi.fn()
  await restart(() => {
    expect(trades()).toBe(20)
    vi.spyOn(useAnalyticsService(), 'trackSale').mockImplementation(track)
  })
  expect(trades()).toBe(30)
  expect(track).toHaveBeenCalledWith(expect.objectContaining({ total: '25.00' }))
})

it('doesn’t take a team from the web site for one whose order never arrived', async () => {
  const { packages } = offersFor('team', useGameService().getDetails().registration!)
  game.trouble.with = (path) => (path.endsWith('confirm/') ? 'dropped' : undefined)
  await buy({ kind: 'team', team: undefined, choice: { package: packages[0] }, details: { teamname: 'One' } })
  game.trouble.with = undefined
  addToGame(game.world, { ...newTeam(game.world, owner(), 'Two'), code: 'C' })
  notices = []
  await restart()
  await vi.waitUntil(() => useLoginService().getMember()!.teams!.length === 2)
  expect(notices).toEqual([])
})

it('doesn’t ask the game without a pause about an order that may still arrive', async () => {
  let asked = 0
  game.trouble.with = (path) => {
    if (path.endsWith('confirm')) return 'late'
    // Without a reply, the app stops asking. Otherwise a fault would keep this test running for ever.
    return path.endsWith('authenticate.cgi') && ++asked > 5 ? 'dropped' : undefined
  }
  await buy({ choice: { trades: bucksPacks[0] } })
  asked = 0
  await restart()
  await new Promise((done) => setTimeout(done, 200))
  expect(asked).toBeLessThanOrEqual(2)
})

it('says so if the game has recorded an upgrade in a lost reply', async () => {
  const faults = ['lost'] as const
  let orders = 0
  game.trouble.with = (path) => (path.endsWith('confirm') ? faults[orders++] : undefined)
  expect(await buy({ kind: 'upgrade', choice: { addons: offers.addons } })).toMatchObject({ done: false })
  await vi.waitFor(() =>
    expect(notices).toEqual([
      'Your last order was accepted after all. Confirmation #000123. Check it before you buy more.',
    ]),
  )
})

it('charges the next order even if the game has reported a problem with this one', async () => {
  const sale = { id: 7, total: '25.00', confirmation: '40-000007' }
  game.replies.confirm = { error: 'Your league could not be told.', sale }
  expect(await buy({ choice: { trades: offers.packs[0] } })).toMatchObject({ done: false, cards: 1, sale })
  expect(notices).toEqual([
    'Your league could not be told.',
    'Your last order was accepted after all. Check it before you buy more.',
  ])
  delete game.replies.confirm
  const next = await buy({ choice: { trades: offers.packs[1] } })
  expect(next).toMatchObject({ done: true, cards: 1, sale: { total: '40.00' } })
  const [first, second] = orders()
  expect(second!.transaction).not.toBe(first!.transaction)
})

it.each([
  ['by card', () => offers.packs[0]],
  ['for Fantasy Bucks', () => bucksPacks[0]],
])(
  'sells a pack %s only once if the app was closed before the bank had answered, and the member tries again',
  async (_, pack) => {
    const choice = { trades: pack() }
    const before = sales()
    game.trouble.with = (path) => (path.endsWith('confirm') ? 'late' : undefined)
    await buy({ choice })
    game.trouble.with = undefined
    await restart()
    // The member closes the app again while it asks for a card, or after the order.
    void useCheckoutService().pay({ kind: 'packs', team: { id: '1519' }, choice: () => choice })
    await vi.waitUntil(() => cardQuestion.value ?? sales() > before)
    cardQuestion.value = undefined
    await restart()
    if (sales() === before) await buy({ choice })
    game.late[0]!()
    await useLoginService().reload()
    expect([trades(), sales()]).toEqual([30, before + 1])
  },
)

it('charges only once for an order that arrives after another payment', async () => {
  const pack = { choice: { trades: offers.packs[0] } }
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  await buy(pack)
  game.trouble.with = undefined
  const late = game.sent.find(({ path }) => path.endsWith('confirm'))!
  expect(await buy({ kind: 'upgrade', choice: { addons: offers.addons } })).toMatchObject({ done: true })
  await fetch(`https://game${late.path}`, { method: 'POST', body: String(new URLSearchParams(late.fields)) })
  expect(await buy(pack)).toMatchObject({ done: true, cards: 0, sale: { total: '25.00' } })
})

it.each(['in the same run', 'after a restart'])(
  'asks for no second card, %s, if the reply that refused the name of a paid team was lost',
  async (when) => {
    const signUp = (teamname: string, place = 0) => {
      const { packages } = offersFor('team', useGameService().getDetails().registration!)
      const choice = { package: packages[place] }
      return buy({ kind: 'team', team: undefined, choice, details: { teamname } })
    }
    game.trouble.with = (path) => (path.endsWith('confirm/') ? 'lost' : undefined)
    await signUp(refusedNames[0]!)
    game.trouble.with = undefined
    if (when === 'after a restart') await restart()
    expect(await signUp(refusedNames[1]!, 1)).toMatchObject({ done: false, cards: 0 })
    expect(notices).toEqual([
      `"${refusedNames[1]}" is not available.`,
      'Your payment stands. The next try costs nothing.',
    ])
    expect(await signUp('Bunker Busters')).toMatchObject({ done: true, cards: 0, sale: { total: '19.95' } })
  },
)

/** Orders a new team with this package: "100068" is free. */
const signUp = (id: string, teamname: string, promo?: Promo, account = {}) => {
  const { packages } = offersFor('team', useGameService().getDetails().registration!)
  const choice = { package: packages.find((offer) => offer.id === id), promo }
  return buy({ kind: 'team', team: undefined, choice, details: { teamname, ...account } })
}

/** Orders a new team whose name the game refuses. The reply gets lost. */
async function signUpWithoutReply(id: string) {
  game.trouble.with = (path) => (path.endsWith('confirm/') ? 'lost' : undefined)
  await signUp(id, refusedNames[0]!)
  game.trouble.with = undefined
}

const freebie = { code: 'FREEBIE', pkgid: '100070', price: 0, fantasybucks: 0 }

it.each([
  ['pay for', 'a lost reply', undefined],
  ['pay for', 'a reply', undefined],
  ['get with a promo code', 'a lost reply', freebie],
  ['get with a promo code', 'a reply', freebie],
])(
  'members get the package that they %s after the name of a free team was refused in %s',
  async (_, when, promo) => {
    if (when === 'a reply') await signUp('100068', refusedNames[0]!)
    else await signUpWithoutReply('100068')
    const { done, cards, sale } = await signUp('100070', 'Bunker Busters', promo)
    expect([done, cards, sale?.total]).toEqual(promo ? [true, 0, '0.00'] : [true, 1, '19.95'])
    expect(useLoginService().getTeam(String(sale!.teamid))!.code).toBe('C')
  },
)

it('sells a package to a member who has signed in with a free team whose name was refused', async () => {
  useLoginService().logout()
  const account = { email: 'rich@example.com', password: 'birdie18' }
  await signUp('100068', refusedNames[0]!, undefined, account)
  expect(await signUp('100070', 'Bunker Busters', undefined, account)).toMatchObject({ done: true, cards: 1 })
})

it('takes Fantasy Bucks only once for a team whose name was refused in a lost reply', async () => {
  game.world.switches.highStakes = true
  await useGameService().load()
  await signUpWithoutReply('100071')
  expect(await signUp('100070', 'Bunker Busters')).toMatchObject({ done: true, cards: 0 })
  expect(useLoginService().getMember()).toMatchObject({ fantasybucks: 1500, teams: [{}, { code: 'H' }] })
})

it('a season pass isn’t lost with a team whose name was refused', async () => {
  await useLoginService().login({ email: 'pass@example.com', password: 'birdie18' })
  await signUp('seasonpass', refusedNames[0]!)
  await restart()
  expect(await signUp('seasonpass', 'Bunker Busters')).toMatchObject({ done: true, cards: 0 })
})

it('a season pass isn’t lost if a team’s name was refused in a lost reply and the member then wants to pay', async () => {
  await useLoginService().login({ email: 'pass@example.com', password: 'birdie18' })
  await signUpWithoutReply('seasonpass')
  const { done, sale } = await signUp('100070', 'Bunker Busters')
  expect([done, sale!.total]).toEqual([true, '0.00'])
})

it('sells another pack after a declined card and a pack that was sold in a lost reply', async () => {
  const [ten, twenty] = offers.packs
  await buy({ choice: { trades: ten } }, { ...card, creditcardverif: '222' })
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'lost' : undefined)
  await buy({ choice: { trades: ten } })
  game.trouble.with = undefined
  expect(await buy({ choice: { trades: twenty } })).toMatchObject({ done: false, cards: 0 })
  expect(await buy({ choice: { trades: twenty } })).toMatchObject({ done: true, sale: { total: '40.00' } })
})

it('sells trades after a declined card and an order whose reply was lost', async () => {
  const pack = { kind: 'trades' as const, choice: { trades: offers.packs[0] } }
  await buy(pack, { ...card, creditcardverif: '222' })
  game.trouble.with = (path) => (path.includes('addsale') ? 'lost' : undefined)
  await buy({ kind: 'trades', choice: { means: 'prepaid' } })
  game.trouble.with = undefined
  expect(await buy(pack)).toMatchObject({ done: true, cards: 1, sale: { total: '25.00' } })
})
