import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { broadcast, forgetListeners, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { offersFor } from '@/components/payment/offers/offersFor'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import type { CheckoutRequest, Choice, OrderKind } from '@/components/payment/types'
import { refusedNames } from '../../../../local/service/data/names'
import { installPhone, type PhoneKind } from '../../../../local/phone'
import { passSeconds } from '../../../../tests/passSeconds'
import { playAs } from '../../../../tests/playAs'
import { unrecordedPurchase } from '../../../../tests/unrecordedPurchase'
import { usePaymentService } from './PaymentService'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

let phone: ReturnType<typeof installPhone>
let game: Awaited<ReturnType<typeof playAs>>
let notices: unknown[]

async function open(kind: PhoneKind, user: string, team: string, store = {}): Promise<void> {
  phone = installPhone(kind, { store })
  game = await playAs(user, team, 'trading')
  await start()
}

async function start(): Promise<void> {
  listen('flash:message', (messages) => (notices = messages.map((one) => (one as { text: unknown }).text)))
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  game.sent.length = 0
}

/** Stops the app as in a crash. Then this member opens it again. */
async function restart(user: string): Promise<void> {
  // Pausing the old app also stops its timers.
  broadcast('app:paused')
  forgetListeners()
  setActivePinia(createPinia())
  phone = installPhone(phone.kind, JSON.parse(JSON.stringify(phone.state)))
  await useGameService().load()
  await useLoginService().login({ email: `${user}@example.com`, password: 'birdie18' })
  await start()
}

const offers = (kind: OrderKind) => {
  const { trades, addons } = useGameService().getDetails().registration!
  return offersFor(kind, { packages: [{ id: '100127', code: 'C', price: 20 }], trades, addons })
}

type Wanted = Partial<Omit<CheckoutRequest, 'choice'>> & { choice?: Choice }

const buy = ({ choice = {}, ...request }: Wanted) =>
  useCheckoutService().pay({
    kind: 'upgrade',
    team: useLoginService().getSelectedTeam(),
    choice: () => choice,
    ...request,
  })

/** Leaves the screen on which the member has tapped "Pay". */
function leave(): void {
  location.hash = location.hash === '#/member/teams' ? '#/member/settings' : '#/member/teams'
  broadcast('screen:changed')
}

const orders = () => game.sent.filter(({ path }) => /confirm|addsale/.test(path)).map(({ fields }) => fields)
const sold = () => phone.state.store.sold.map(({ product, state }) => `${product.split('.').at(-1)} ${state}`)

beforeEach(() => {
  notices = []
  vi.mocked(ask).mockImplementation(async ({ choices }) => Object.keys(choices).at(-1) as never)
})

// The app may still talk to the phone's store in the background. Wait for that, so that it can't disturb the next
// test.
afterEach(() => usePaymentService().getStore()?.rest())

it('buys only the missing items at the next tap, and records all in one order', async () => {
  await open('google', 'rich', '1519')
  const { addons, packs } = offers('upgrade')
  const choice = { addons, trades: packs[0] }
  phone.store.next('bought', 'canceled')
  expect(await buy({ choice })).toMatchObject({ done: false })
  expect([notices[0], orders()]).toEqual(['Purchase canceled: 10 trades for $24.99', []])
  // The app may check the store's purchases before the member taps "Pay" again.
  await usePaymentService().check(true)
  expect((await buy({ choice })).done).toBe(true)
  expect(orders()).toEqual([
    expect.objectContaining({
      addon: '14',
      numTrades: '10',
      price: '34.98',
      A0014: expect.stringMatching(/^9.99\|GPA/),
      T0010: expect.stringMatching(/^24.99\|GPA/),
      receipt: expect.stringMatching(/^A0014\|token-.+,T0010\|token-/),
      source: 'Google',
      platform: 'com.qorvanta.golf.razevivez.Google',
    }),
  ])
  await vi.waitFor(() => expect(sold()).toEqual(['a0014 finished', 't0010 finished']))
})

it('gives a paid upgrade as soon as the member leaves the screen on which they canceled the rest', async () => {
  await open('google', 'basic', '1602')
  const { packages, packs } = offers('upgrade')
  phone.store.next('bought', 'canceled')
  await buy({ choice: { package: packages[0], trades: packs[0] } })
  expect(notices).toEqual([
    'Purchase canceled: 10 trades for $24.99',
    'Your payment for "Upgrade to Live Stats" stands.',
  ])
  await usePaymentService().check()
  expect(useLoginService().getTeam('1602')!.code).toBe('S')
  leave()
  await vi.waitFor(() => expect(useLoginService().getTeam('1602')!.code).toBe('C'))
})

it('counts as many single trades as the store has sold', async () => {
  await open('iphone', 'rich', '1519')
  phone.store.next(3)
  await buy({ kind: 'packs', choice: { trades: offers('packs').single, quantity: 5 } })
  expect(orders()).toEqual([
    expect.objectContaining({ paidtrades: '3', T0001: expect.stringMatching(/^8.97\|/) }),
  ])
  expect(useLoginService().getMember()!.trades).toBe(23)
})

it.each([
  ['a purchase', undefined],
  ['a test purchase', 'development'],
])('reports %s in dollars, whatever the store’s currency', async (_, mode) => {
  await open('iphone', 'rich', '1519', { currency: 'JPY' })
  phone.bridge.billing!.sandbox = () => !!mode
  await buy({ kind: 'packs', choice: { trades: offers('packs').packs[0] } })
  const [order] = orders()
  expect([order!.T0010!.split('|')[0], order!.mode]).toEqual(['25', mode])
})

it('delivers what was approved while the member used another app', async () => {
  await open('google', 'rich', '1519')
  phone.store.next('waiting')
  vi.mocked(ask).mockResolvedValue('cancel' as never)
  await buy({ kind: 'packs', choice: { trades: offers('packs').packs[0] } })
  phone.pause()
  phone.state.store.sold[0]!.state = 'paid'
  // The app asks Google's store at most once an hour.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  onTestFinished(() => void vi.useRealTimers())
  // A try that fails doesn't count: the next one comes as soon as the member is back again.
  const list = vi.spyOn(phone.bridge.billing!, 'unfinished').mockRejectedValueOnce(new Error('No answer.'))
  phone.resume()
  await vi.waitFor(() => expect(list).toHaveBeenCalled())
  phone.pause()
  phone.resume()
  await vi.waitFor(() => expect(sold()).toEqual(['t0010 finished']))
  expect(useLoginService().getMember()!.trades).toBe(30)
})

it('waits until somebody has approved the purchase', async () => {
  await open('amazon', 'rich', '1519')
  const asked: string[] = []
  vi.mocked(ask).mockImplementation(async ({ text }) => {
    const isFirst = asked.push(String(text)) === 1
    // The store can't be reached at first.
    phone.store.reachable(!isFirst)
    if (!isFirst) phone.store.approve()
    return 'verify' as never
  })
  phone.store.next('waiting')
  expect((await buy({ kind: 'packs', choice: { trades: offers('packs').packs[0] } })).done).toBe(true)
  expect(asked.map((text) => text.split('<br>')[0])).toEqual([
    'Once the purchase has been approved, tap the <strong>VERIFY</strong> button below to continue.',
    "Sorry, your purchase hasn't been confirmed yet.",
  ])
})

describe('when the app crashes after the store has charged', () => {
  beforeEach(async () => {
    await open('google', 'basic', '1602')
    phone.lose('billing.buy')
    void buy({ choice: { package: offers('upgrade').packages[0] } })
    await vi.waitUntil(() => sold().length)
  })

  it('the team gets what was bought when the app starts again', async () => {
    await restart('basic')
    expect(sold()).toEqual(['r100127 finished'])
    expect(useLoginService().getTeam('1602')!.code).toBe('C')
    expect(notices).toEqual(['Purchase approved: Upgrade to Live Stats'])
  })

  it('another member doesn’t get it', async () => {
    await restart('rich')
    expect([sold(), usePaymentService().getPending()]).toEqual([['r100127 paid'], []])
    await restart('basic')
    expect(useLoginService().getTeam('1602')!.code).toBe('C')
  })
})

it('a team gets the upgrade that was bought for it, even if the member hasn’t answered the Lineup’s question', async () => {
  await open('google', 'basic', '1602')
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  await buy({ choice: { package: offers('upgrade').packages[0] } })
  game.trouble.with = undefined
  useOrderBook().markOffered(usePaymentService().getPending()[0]!)
  await restart('basic')
  await vi.waitFor(() => expect(useLoginService().getTeam('1602')!.code).toBe('C'))
})

describe('a purchase without an order on this device', () => {
  it.each([
    [
      'upgrades the only team that can use it',
      'three',
      '1509',
      'R100127',
      { team: '1540', package: '100127' },
    ],
    ['upgrades no team when several could use it', 'basic', '1602', 'R100127', undefined],
    ['protects the only team without Benchsafe', 'rich', '', 'A0014', { team: '1519', addon: '14' }],
    ['brings trades to a member', 'three', '1540', 'T0010', { team: '1509', numTrades: '10' }],
    ['waits when it is single trades', 'rich', '1519', 'T0001', undefined],
    ['waits when it is a new team’s entry', 'rich', '1519', 'R100070', undefined],
    [
      'gives a season pass to the member',
      'rich',
      '1519',
      'R100048',
      { package: '-100048', seasonpass: 'Y', game: '0', email: 'rich@example.com' },
    ],
  ])('%s', async (_, user, team, sku, order) => {
    await open('iphone', user, team)
    const charge = { product: `com.qorvanta.golf.razevivez.${sku}`, charge: '77', receipt: '77' }
    phone.state.store.sold.push({ ...charge, quantity: 1, canceled: false, state: 'paid' })
    const told = vi.fn()
    listen('event:unusedPurchase', told)
    await usePaymentService().check(true)
    await usePaymentService().check(true)
    expect(orders()).toEqual(order ? [expect.objectContaining(order)] : [])
    expect(sold()).toEqual([`${sku} ${order ? 'finished' : 'paid'}`])
    expect(!!usePaymentService().findPurchase(sku)).toBe(!order)
    expect(told).toHaveBeenCalledTimes(order ? 0 : 1)
  })
})

it('keeps Benchsafe for the new team it was bought with, even if it is approved later', async () => {
  await open('iphone', 'rich', '1519')
  const { packages, addons } = offersFor('team', useGameService().getDetails().registration!)
  const signUp = () =>
    buy({
      kind: 'team',
      team: undefined,
      choice: { package: packages.find(({ code }) => code === 'S'), addons },
      details: { teamname: 'Late Starters' },
    })
  vi.mocked(ask).mockResolvedValueOnce('cancel' as never)
  phone.store.next('bought', 'waiting')
  expect((await signUp()).done).toBe(false)
  phone.store.approve()
  await usePaymentService().check()
  expect([sold(), !!useLoginService().getTeam('1519')!.protected]).toEqual([
    ['R100069 paid', 'A0014 paid'],
    false,
  ])
  const { sale } = await signUp()
  expect(useLoginService().getTeam(String(sale!.teamid))!.protected).toBe(true)
  expect(sold()).toHaveLength(2)
})

it('gives Benchsafe only to the team it was bought for, while the member buys for another team', async () => {
  await open('google', 'premium', '1513')
  const { addons, packs } = offers('upgrade')
  const team = useLoginService().getTeam('1543')
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  await buy({ choice: { addons } })
  game.trouble.with = undefined
  const isPaidFor = (id: string) => !!usePaymentService().findPurchase('A0014', id)
  expect([isPaidFor('1513'), isPaidFor('1543')]).toEqual([true, false])
  expect((await buy({ team, choice: { trades: packs[0] } })).done).toBe(true)
  expect((await buy({ team, choice: { addons } })).done).toBe(true)
  for (const id of ['1513', '1543']) expect(useLoginService().getTeam(id)!.protected).toBeTruthy()
  expect(phone.state.store.sold.map(({ product }) => product)).toEqual(['a0014', 't0010', 'a0014'])
})

it('uses Benchsafe for another team if its own team has got it elsewhere before the approval', async () => {
  await open('google', 'premium', '1513')
  const choice = { addons: offers('upgrade').addons }
  vi.mocked(ask).mockResolvedValueOnce('cancel' as never)
  phone.store.next('waiting')
  await buy({ choice })
  game.world.teams.get('1513')!.protected = true
  phone.store.approve()
  await usePaymentService().check(true)
  await vi.waitFor(() =>
    expect(notices.at(-1)).toBe('"Benchsafe" is paid for but not used. You can use it for another team.'),
  )
  expect(usePaymentService().findPurchase('A0014', '1543')).toBeDefined()
  expect((await buy({ team: useLoginService().getTeam('1543'), choice })).done).toBe(true)
  expect(useLoginService().getTeam('1543')!.protected).toBeTruthy()
  await vi.waitFor(() => expect(sold()).toEqual(['a0014 finished']))
})

it('tries only a few times to record a purchase that the game refuses', async () => {
  await open('google', 'rich', '1519')
  game.replies['upgrade/confirm'] = { error: 'This payment was refunded.' }
  // If the app tried again and again, the lost connection would stop it.
  game.trouble.with = () => (orders().length > 9 ? 'dropped' : undefined)
  phone.store.next('waiting')
  vi.mocked(ask).mockResolvedValueOnce('cancel' as never)
  await buy({ kind: 'packs', choice: { trades: offers('packs').packs[0] } })
  phone.store.approve()
  await new Promise((done) => setTimeout(done, 200))
  expect(orders().length).toBeLessThan(5)
})

it('counts a pack only once if the member has postponed the trades it was bought for', async () => {
  await open('google', 'rich', '1519')
  const request = { kind: 'trades' as const, trades: ['Pick up "Enzo Padgrove"'] }
  const choice = { trades: offers('packs').packs[0] }
  vi.mocked(ask).mockResolvedValueOnce('cancel' as never)
  expect((await buy({ ...request, choice })).done).toBe(false)
  expect((await buy({ ...request, choice: { means: 'prepaid' } })).done).toBe(true)
  await vi.waitFor(() => expect(sold()).toEqual(['t0010 finished']))
  expect([useLoginService().getMember()!.trades, usePaymentService().getPending()]).toEqual([30, []])
  // The first pack is used up, so the store charges for a second one.
  await buy({ ...request, choice })
  expect(useLoginService().getMember()!.trades).toBe(40)
})

it('asks before it buys something again that may still be approved', async () => {
  await open('iphone', 'rich', '1519')
  const choice = { trades: offers('packs').packs[0] }
  phone.store.next('waiting')
  vi.mocked(ask).mockResolvedValue('cancel' as never)
  for (const _ of [1, 2]) expect((await buy({ kind: 'packs', choice })).done).toBe(false)
  expect(sold()).toEqual(['T0010 waiting'])
  vi.mocked(ask).mockResolvedValue('again' as never)
  expect((await buy({ kind: 'packs', choice })).done).toBe(true)
  expect(sold()).toHaveLength(2)
})

it('asks before it buys something again if the app was closed before the store answered', async () => {
  await open('iphone', 'rich', '1519')
  const request = () => ({ kind: 'packs' as const, choice: { trades: offers('packs').packs[0] } })
  phone.store.next('waiting')
  phone.lose('billing.buy')
  void buy(request())
  await vi.waitUntil(() => sold().length)
  await restart('rich')
  vi.mocked(ask).mockResolvedValue('cancel' as never)
  expect((await buy(request())).done).toBe(false)
  expect([sold(), vi.mocked(ask).mock.lastCall?.[0].choices]).toEqual([
    ['T0010 waiting'],
    { cancel: 'Cancel', again: 'Buy Again', verify: 'Verify' },
  ])
})

it("doesn't buy something again that is approved while the app asks", async () => {
  await open('iphone', 'rich', '1519')
  const request = { kind: 'packs' as const, choice: { trades: offers('packs').packs[0] } }
  phone.store.next('waiting')
  vi.mocked(ask).mockResolvedValue('cancel' as never)
  await buy(request)
  vi.mocked(ask).mockImplementation(async () => {
    phone.store.approve()
    return 'again' as never
  })
  expect((await buy(request)).done).toBe(true)
  expect(sold()).toHaveLength(1)
})

it('shows the result of an order with a lost reply before another one is made', async () => {
  await open('google', 'rich', '1519')
  const { packs } = offers('packs')
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'lost' : undefined)
  await buy({ kind: 'packs', choice: { trades: packs[0] } })
  game.trouble.with = undefined
  expect((await buy({ kind: 'packs', choice: { trades: packs[1] } })).done).toBe(false)
  expect(notices).toEqual(['Your last order was accepted after all. Check it before you buy more.'])
  expect(useLoginService().getMember()!.trades).toBe(30)
})

it('says so if the game has recorded an upgrade in a lost reply', async () => {
  await open('google', 'basic', '1602')
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'lost' : undefined)
  expect((await buy({ choice: { package: offers('upgrade').packages[0] } })).done).toBe(false)
  await vi.waitFor(() => expect(sold()).toEqual(['r100127 finished']))
  expect(notices).toEqual([
    'Your last order was accepted after all. Confirmation #000123. Check it before you buy more.',
  ])
})

it('delivers single trades that are bought while a slow order for a pack arrives', async () => {
  await open('iphone', 'rich', '1519')
  const { packs, single } = offers('packs')
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'late' : undefined)
  await buy({ kind: 'packs', choice: { trades: packs[0] } })
  game.trouble.with = (path) => {
    // The slow order arrives right before the next one.
    if (path.endsWith('confirm')) game.late.splice(0).forEach((carryOut) => carryOut())
    return undefined
  }
  await buy({ kind: 'packs', choice: { trades: single, quantity: 2 } })
  expect(useLoginService().getMember()!.trades).toBe(32)
  await vi.waitFor(() => expect(sold()).toEqual(['T0010 finished', 'T0001 finished']))
})

it('charges nothing for a team that the member has already got with their season pass, in a lost reply', async () => {
  await open('google', 'pass', '')
  const { packages } = offersFor('team', useGameService().getDetails().registration!)
  const signUp = (id: string, teamname: string) => {
    const choice = { package: packages.find((offer) => offer.id === id) }
    return buy({ kind: 'team', team: undefined, choice, details: { teamname } })
  }
  game.trouble.with = (path) => (path.endsWith('confirm/') ? 'lost' : undefined)
  await signUp('seasonpass', refusedNames[0]!)
  game.trouble.with = undefined
  expect((await signUp('100069', 'Bunker Busters')).done).toBe(true)
  expect(sold()).toEqual([])
})

it('uses a purchase that Google has charged although it reports it as canceled', async () => {
  await open('google', 'rich', '1519')
  const { billing } = phone.bridge
  const sell = billing!.buy
  vi.spyOn(billing!, 'buy').mockImplementationOnce(async (...wanted) => {
    await sell(...wanted)
    return { outcome: 'canceled' }
  })
  expect((await buy({ kind: 'packs', choice: { trades: offers('packs').packs[0] } })).done).toBe(true)
  expect([sold().length, useLoginService().getMember()!.trades]).toEqual([1, 30])
})

it('charges nothing after the sign-in has ended', async () => {
  await open('google', 'rich', '1519')
  game.replies['authenticate.cgi'] = { error: 'Login Failure' }
  passSeconds()
  expect((await buy({ kind: 'packs', choice: { trades: offers('packs').packs[0] } })).done).toBe(false)
  expect(sold()).toEqual([])
})

it('finishes a purchase at the store once the phone is online, if the game has recorded it in a lost reply', async () => {
  await open('google', 'rich', '1519')
  const request = { kind: 'packs' as const, choice: { trades: offers('packs').packs[0] } }
  game.trouble.with = () => 'lost'
  expect((await buy(request)).done).toBe(false)
  phone.online(false)
  game.trouble.with = undefined
  phone.online(true)
  await vi.waitFor(() => expect(sold()).toEqual(['t0010 finished']))
  expect(useLoginService().getMember()!.trades).toBe(30)
  // The same order again returns the result of the first one, and charges nothing.
  expect((await buy(request)).done).toBe(true)
  expect([sold(), useLoginService().getMember()!.trades]).toEqual([['t0010 finished'], 30])
})

it('uses trades that the member has bought on another phone, and charges nothing for them', async () => {
  await open('google', 'rich', '1519')
  phone.state.store.sold.push(unrecordedPurchase('t0010'))
  const request = { kind: 'packs' as const, choice: { trades: offers('packs').packs[0] } }
  expect((await buy(request)).done).toBe(false)
  expect(notices).toEqual(['Already owned: 10 trades for $24.99'])
  await usePaymentService().check()
  expect((await buy(request)).done).toBe(true)
  await vi.waitFor(() => expect(sold()).toEqual(['t0010 finished']))
  expect(useLoginService().getMember()!.trades).toBe(30)
})

it.each(['rich', 'three'])(
  'Google sells no pack again that still waits for approval: %s is told so',
  async (user) => {
    await open('google', 'rich', '1519')
    const request = () => ({ kind: 'packs' as const, choice: { trades: offers('packs').packs[0] } })
    phone.store.next('waiting')
    vi.mocked(ask).mockResolvedValue('cancel' as never)
    await buy(request())
    await restart(user)
    vi.mocked(ask).mockResolvedValue('again' as never)
    expect((await buy(request())).done).toBe(false)
    expect(notices).toEqual(['Not approved yet: 10 trades for $24.99'])
  },
)

describe.each(['google', 'iphone'] as const)(
  'another member with the same %s account has bought a pack',
  (kind) => {
    const request = () => ({ kind: 'packs' as const, choice: { trades: offers('packs').packs[0] } })
    beforeEach(() => open(kind, 'rich', '1519'))

    it('and hasn’t got it yet: the next member reads what to do', async () => {
      game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
      await buy(request())
      game.trouble.with = undefined
      await restart('three')
      expect((await buy(request())).done).toBe(false)
      expect(notices).toEqual([
        'Another member has bought "10 trades for $24.99" with the same store account. ' +
          'Ask them to sign in here and use it. Then you can buy it, too.',
      ])
    })

    it('and has got it, but the store couldn’t be told: the next member can buy it', async () => {
      phone.fail('billing.finish')
      await buy(request())
      await restart('three')
      useLoginService().setTeam('1509')
      expect([(await buy(request())).done, notices]).toEqual([true, []])
    })
  },
)

it('buys something again that the store refunded before the game knew of it', async () => {
  await open('google', 'rich', '1519')
  const request = { kind: 'packs' as const, choice: { trades: offers('packs').packs[0] } }
  game.trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  await buy(request)
  game.trouble.with = undefined
  phone.store.refund()
  game.replies.confirm = { error: 'This payment was given back.' }
  expect((await buy(request)).done).toBe(false)
  delete game.replies.confirm
  await vi.waitUntil(() => !usePaymentService().getPending().length)
  expect((await buy(request)).done).toBe(true)
  expect(sold()).toHaveLength(2)
})

it.each(['before', 'after'])(
  'a member gets a purchase that is approved %s they stop waiting, and is told',
  async (when) => {
    await open('iphone', 'basic', '1602')
    phone.store.next('waiting')
    vi.mocked(ask).mockImplementation(async () => {
      if (when === 'before') phone.store.approve()
      return 'cancel' as never
    })
    const { done } = await buy({ choice: { package: offers('upgrade').packages[0] } })
    expect([done, notices]).toEqual(
      when === 'before' ? [true, []] : [false, ['Not approved yet: Upgrade to Live Stats']],
    )
    // Another team that could use the upgrade is open when it is approved.
    const login = useLoginService()
    login.setTeam('1541')
    phone.store.approve()
    await vi.waitFor(() => expect(sold()).toEqual(['R100127 finished']))
    expect(notices).toEqual(when === 'before' ? [] : ['Purchase approved: Upgrade to Live Stats'])
    expect(['1602', '1541'].map((id) => login.getTeam(id)!.code)).toEqual(['C', 'B'])
  },
)

it('reports an order with a lost reply at the next start, before it is made again', async () => {
  await open('google', 'rich', '1519')
  game.trouble.with = () => 'lost'
  await buy({ kind: 'packs', choice: { trades: offers('packs').packs[0] } })
  game.trouble.with = undefined
  await restart('rich')
  expect(notices).toEqual([
    'Your last order was accepted after all. Confirmation #000123. Check it before you buy more.',
  ])
  expect(useLoginService().getMember()!.trades).toBe(30)
})

it('gives each of two members their own purchase, whoever asked last', async () => {
  await open('iphone', 'rich', '1519')
  vi.mocked(ask).mockResolvedValue('cancel' as never)
  const request = () => ({ kind: 'packs' as const, choice: { trades: offers('packs').packs[0] } })
  phone.store.next('waiting', 'waiting')
  await buy(request())
  await restart('three')
  await buy(request())
  expect(sold()).toEqual(['T0010 waiting', 'T0010 waiting'])
  phone.state.store.sold[0]!.state = 'paid'
  await restart('three')
  expect([sold(), orders()]).toEqual([['T0010 paid', 'T0010 waiting'], []])
  await restart('rich')
  expect([sold()[0], useLoginService().getMember()!.trades]).toEqual(['T0010 finished', 30])
})

it.each([
  ['the same e-mail address gets it', 'rich@example.com', 'yes', true],
  ['another one gets it if they say that it was them', 'new@example.com', 'yes', true],
  ['another one doesn’t get it if it wasn’t them', 'new@example.com', 'no', false],
])(
  'a visitor has bought trades beside a package that waits: a member with %s',
  async (_, email, answer, gets) => {
    await open('google', 'rich', '1519')
    useLoginService().logout()
    const { packages, trades } = useGameService().getDetails().registration!
    const terms = offersFor('team', { packages, trades })
    vi.mocked(ask).mockResolvedValue('cancel' as never)
    phone.store.next('waiting', 'bought')
    const choice = { package: terms.packages[0], trades: terms.packs[0] }
    await buy({
      kind: 'team',
      team: undefined,
      choice,
      details: { teamname: 'Bunker Busters', email, password: 'birdie18' },
    })
    leave()
    vi.mocked(ask)
      .mockClear()
      .mockResolvedValue(answer as never)
    await useLoginService().login({ email: 'rich@example.com', password: 'birdie18' })
    await vi.waitFor(() => expect(sold()[1]).toBe(`t0010 ${gets ? 'finished' : 'paid'}`))
    await usePaymentService().check()
    expect(useLoginService().getMember()!.trades).toBe(gets ? 30 : 20)
    expect(ask).toHaveBeenCalledTimes(email === 'rich@example.com' ? 0 : 1)
    phone.store.approve()
    await usePaymentService().check(true)
    expect(
      usePaymentService()
        .getPending()
        .map(({ id }) => id),
    ).toEqual(gets ? ['R100070'] : [])
  },
)

it('buys only the missing items if the game knows some purchases of a lost order', async () => {
  await open('google', 'rich', '1519')
  const { packages, trades } = useGameService().getDetails().registration!
  const terms = offersFor('team', { packages, trades })
  const signUp = (choice: Choice) =>
    buy({ kind: 'team', team: undefined, choice, details: { teamname: 'Bunker Busters' } })
  game.trouble.with = (path) => (path.endsWith('confirm/') ? 'dropped' : undefined)
  await signUp({ package: terms.packages[0], trades: terms.packs[0] })
  game.trouble.with = undefined
  const pack = usePaymentService()
    .getPending()
    .find(({ id }) => id === 'T0010')!
  await usePaymentService().record(pack)
  expect((await signUp({ package: terms.packages[0] })).done).toBe(true)
  await vi.waitFor(() => expect(sold()).toEqual(['r100070 finished', 't0010 finished']))
  expect(useLoginService().getMember()).toMatchObject({ trades: 30, teams: { length: 2 } })
})

it.each(['in the same run', 'after a restart'])(
  'charges a new team only once, %s, if the reply that refused its name was lost',
  async (when) => {
    await open('google', 'rich', '1519')
    const signUp = (teamname: string, place = 0) => {
      const { packages } = offersFor('team', useGameService().getDetails().registration!)
      return buy({
        kind: 'team',
        team: undefined,
        choice: { package: packages[place] },
        details: { teamname },
      })
    }
    game.trouble.with = (path) => (path.endsWith('confirm/') ? 'lost' : undefined)
    await signUp(refusedNames[0]!)
    game.trouble.with = undefined
    await vi.waitFor(() => expect(sold()).toEqual(['r100070 finished']))
    if (when === 'after a restart') {
      await restart('rich')
      expect(notices).toEqual(['Your new team is paid for. It only needs another name.'])
    }
    expect((await signUp(refusedNames[0]!, 1)).done).toBe(false)
    expect(notices.at(-1)).toBe('Your payment stands. The next try costs nothing.')
    game.trouble.with = (path) => (path.endsWith('confirm/') ? 'dropped' : undefined)
    await signUp('Bunker Busters')
    game.trouble.with = undefined
    expect((await signUp('Bunker Busters')).done).toBe(true)
    expect(sold()).toEqual(['r100070 finished'])
  },
)
