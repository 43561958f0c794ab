import { createPinia, setActivePinia } from 'pinia'
import { expect, vi } from 'vitest'
import { watch } from 'vue'
import { forgetListeners, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { FlashMessage } from '@/components/flash/FlashService'
import { useGameService } from '@/components/game/GameService'
import { ask, tell as tellMember } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { cardQuestion } from '@/components/payment/cards/askForCard'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { chosen } from '@/components/payment/money'
// The app loads these two late. Load them now, or the first run would differ from its repetition.
import '@/components/payment/orders/settleAbandonedOrders'
import '@/components/payment/stores/createOwnStore'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Offer, Outcome } from '@/components/payment/types'
import { installPhone } from '../local/phone'
import type { Sold } from '../local/phone/store'
import { pick, random, type Random } from '../local/service/world/random'
import { openBankStatement, type Tap } from './bankStatement'
import type { BuyingScreen } from './buyingScreens'
import { createChanges } from './changesElsewhere'
import { startGameServer } from './gameServer'

/** The members' card. The scripted phone's camera sees another one, whose number is in the phone's state. */
export const card = {
  creditcardname: 'Some Body',
  creditcardnumber: '4012888888881881',
  creditcardtype: 'VS',
  creditcardexp: '0539',
  creditcardverif: '111',
}

/**
 * Sets up one random run: the game's server, the phone with its store, and the members. They survive restarts of the
 * app.
 */
export function startRandomRun(seed: number) {
  // Each run begins later than the one before, because the app remembers when it sent its last order.
  vi.useFakeTimers({
    now: new Date(2026, 5, 10, 12 + 2 * seed),
    toFake: ['setTimeout', 'clearTimeout', 'Date'],
  })
  const next = random(seed, 'payments')
  const chance = (percent: number, luck = next) => luck() * 100 < percent
  const times = new Map<string, number>()

  /**
   * Returns the random numbers for one operation of the app. They don't depend on what else the app does meanwhile, so
   * that a run can be repeated.
   */
  function luckOf(operation: string): Random {
    const count = (times.get(operation) ?? 0) + 1
    times.set(operation, count)
    return random(seed, operation, count)
  }

  const server = startGameServer('trading')
  // Computing points and news takes the server long, and orders don't need them. So send empty replies instead.
  Object.assign(server.replies, { '.xml': { teams: [] }, '/news/': {}, '_posts/': {} })
  /** True for an iPhone on which a parent must approve purchases. */
  const needsApproval = chance(25)
  const kind = needsApproval ? 'iphone' : pick(['desk', 'google', 'iphone', 'amazon'] as const, next)
  /** If the store has no single trades, most screens have no cart: a tap on an entry buys it at once. */
  const lacks = chance(20) ? ['T0001'] : []
  const story: string[] = [`${seed}: ${kind}${lacks.length ? ' without single trades' : ''}`]
  const tell = (text: string) => void story.push(text)
  const bank = openBankStatement(server.world, () => sold(), tell)
  const elsewhere = createChanges(server.world)
  /** The tap on a pay button that the app is working on. */
  let tap: Tap | undefined
  let isCalm = false
  let phone: ReturnType<typeof installPhone> | undefined

  // ------------------------------------------------------------- starting and crashing the app

  let life = 0
  let isDead = false
  let end = () => {}
  let death = new Promise<false>(() => {})

  function stopTimers(): void {
    const now = Date.now()
    // This also sets the clock back to the beginning of the run.
    vi.clearAllTimers()
    vi.setSystemTime(now)
  }

  function die(): void {
    isDead = true
    stopTimers()
    tell('The app dies.')
    end()
  }

  /**
   * Runs an operation of the app. With a chance of `risk` percent, the app crashes before or after it. The promise
   * then stays pending, as if the app were gone.
   */
  async function inLife<T>(act: () => Promise<T>, risk: number, luck: Random): Promise<T> {
    const mine = life
    const never = new Promise<never>(() => {})
    const dies = !isCalm && chance(risk, luck) && pick(['before', 'after'], luck)
    if (dies === 'before') die()
    const isGone = () => isDead || mine !== life
    if (isGone()) return never
    running++
    try {
      const answer = await act().finally(() => running--)
      if (dies && !isGone()) die()
      return isGone() ? await never : answer
    } catch (reason) {
      if (isGone()) return never
      throw reason
    }
  }

  /** How many requests and operations of the phone's store are running. */
  let running = 0

  /** Waits until the app has nothing more to do. */
  async function settle(): Promise<void> {
    for (let quiet = 0; quiet < 4; quiet = running ? 0 : quiet + 1) await new Promise(setImmediate)
    await vi.advanceTimersByTimeAsync(10)
    for (let quiet = 0; quiet < 4; quiet = running ? 0 : quiet + 1) await new Promise(setImmediate)
  }

  const reach = globalThis.fetch
  vi.stubGlobal('fetch', (address: string, options: { method: string; body?: string }) => {
    const { pathname } = new URL(address)
    const luck = luckOf(withoutToken(pathname))
    async function send() {
      if (reportsRefund(options.body)) return refusal('This payment was refunded.')
      if (!isCalm && pathname.endsWith('finished.cgi') && chance(15, luck))
        return refusal('Trading is closed.')
      const reply = reach(address, options)
      // The server has already carried out the request.
      bank.addSales(tap)
      return reply
    }
    return inLife(send, 4, luck)
  })

  /** True if the request reports a purchase that the phone's store has refunded. The game refuses such orders. */
  const reportsRefund = (body = '') =>
    body.includes('payment=appstore') &&
    sold().some(
      ({ canceled, charge }) =>
        canceled && !saleOf(charge) && body.includes(encodeURIComponent(charge.slice(0, 39))),
    )
  const withoutToken = (path: string) => path.replace(/tk\w+/, '')
  const refusal = (error: string) => new Response(JSON.stringify({ error }))
  server.trouble.with = (path) => {
    const luck = luckOf(`fault ${withoutToken(path)}`)
    if (server.late.length && chance(10, luck)) arrive()
    // Orders fail more often than questions. Otherwise, few members would get as far as paying.
    if (isCalm || !chance(/confirm|addsale|finished|checkorder/.test(path) ? 30 : 5, luck)) return undefined
    const faults = ['dropped', 'lost', 'empty'] as const
    const fault = pick(/confirm|addsale/.test(path) ? ([...faults, 'late', 'late'] as const) : faults, luck)
    tell(`${fault}: ${withoutToken(path)}`)
    if (fault !== 'late') return fault
    late.push({ tap, since: Date.now() })
    if (chance(50, luck)) die()
    return fault
  }

  // ------------------------------------------------------------- slow orders

  /** The orders for which the bank hasn't answered yet, in the same order as `server.late`. */
  const late: { tap?: Tap; since: number }[] = []

  /** The bank answers, and the game records the slow orders. */
  function arrive(): void {
    for (const carryOut of server.late.splice(0)) {
      tell('A slow order arrives.')
      carryOut()
      bank.addSales(late.shift()!.tap)
    }
  }

  /** Something changes on the member's second device or in the game, while they look at this screen. */
  async function changeElsewhere({ kind, team }: BuyingScreen): Promise<void> {
    // Slow orders keep the terms under which they were made.
    arrive()
    const { members, teams } = server.world
    const member = members.get(Number(useLoginService().getMember()!.id))!
    tell(elsewhere.change(kind, member, teams.get(String(team?.id)), next))
    // The app doesn't ask again for what it has loaded in the last five seconds.
    await vi.advanceTimersByTimeAsync(6000)
  }

  /** Lets time pass. The bank answers within three minutes. */
  async function wait(seconds: number): Promise<void> {
    if (late[0] && Date.now() + seconds * 1000 - late[0].since > 175_000) arrive()
    tell(`${seconds} seconds pass.`)
    await vi.advanceTimersByTimeAsync(seconds * 1000)
  }

  /**
   * Lets the store's operations fail at random, before or after they have worked. Writes down what the store sells, and
   * checks that the app never starts two operations at the same time.
   */
  function watchStore(): void {
    const billing = phone!.bridge.billing!
    const { start, buy } = billing
    const mine = life
    const prices = new Map<string, number>()
    billing.start = async (products, delivered) => {
      const found = await start(products, (one) => mine === life && !isDead && delivered(one))
      for (const { id, price } of found ?? []) prices.set(id, price)
      return found
    }
    billing.buy = async (...order) => {
      const before = sold().length
      const answer = await buy(...order)
      for (const one of sold().slice(before))
        bank.addPurchase(tap, skuOf(one), prices.get(one.product)! * one.quantity, one.charge)
      return answer
    }
    let isBusy = false
    for (const name of ['start', 'buy', 'unfinished', 'finish'] as const) {
      const act = billing[name] as (...args: unknown[]) => Promise<unknown>
      async function tryTo(luck: Random, ...args: unknown[]) {
        if (isBusy) bank.complain('The app has asked the store for two things at once')
        isBusy = true
        const fails = !isCalm && name !== 'buy' && chance(25, luck)
        try {
          const answer = fails && chance(70, luck) ? undefined : await act(...args)
          if (fails) throw new Error('The store does not answer.')
          return answer
        } finally {
          isBusy = false
        }
      }
      Object.assign(billing, {
        [name](...args: unknown[]) {
          const luck = luckOf(name)
          return inLife(() => tryTo(luck, ...args), 15, luck)
        },
      })
    }
  }

  /** The member who uses the phone. */
  let holder = ''

  /** Starts the app and signs this member in. */
  async function open(user: string): Promise<void> {
    holder = user
    // Stop the former run of the app, whatever it is doing.
    isDead = true
    await new Promise(setImmediate)
    stopTimers()
    life++
    isDead = false
    death = new Promise((resolve) => (end = () => resolve(false)))
    if (!isCalm && chance(needsApproval ? 30 : 70)) approveClosed()
    const wasCalm = isCalm
    isCalm = true
    forgetListeners()
    notices = ''
    cardQuestion.value = undefined
    setActivePinia(createPinia())
    if (kind !== 'desk') {
      phone = installPhone(kind, JSON.parse(JSON.stringify(phone?.state ?? { store: { lacks } })))
      watchStore()
    }
    listen('flash:message', (told) => {
      const before = notices
      notices = (told as FlashMessage[]).map(({ level, text }) => `${level}: ${text}`).join(' | ')
      if (!notices || notices === before) return
      tell(`They read: ${notices}`)
      read.push(notices)
    })
    const settings = useSettingsService()
    while (!settings.started) await settle()
    await useGameService().load()
    await signIn(user)
    await settle()
    isCalm = wasCalm
    await outlive(
      usePaymentService()
        .init()
        .catch((reason) => tell(`The store has not started: ${reason}`)),
    )
    await settle()
    if (isDead) return open(user)
    const checkout = useCheckoutService()
    const { pay } = checkout
    checkout.pay = async (request) => {
      const outcome = await pay(request)
      outcomes.push(outcome)
      return outcome
    }
  }

  /** What the checkout has answered since the last tap. */
  let outcomes: Outcome[] = []

  const signIn = (user: string) =>
    useLoginService().login({ email: `${user}@example.com`, password: 'birdie18' })

  /** The other member signs in on the running app. */
  async function changeMember(user: string): Promise<void> {
    tell('The other member signs in.')
    holder = user
    useLoginService().logout()
    isCalm = true
    const isIn = await outlive(signIn(user).then(settle))
    isCalm = false
    if (isIn === false) await open(user)
  }

  /** The notices that the member sees. */
  let notices = ''
  /** Everything that they have read since their last tap began. */
  let read: string[] = []

  /**
   * The member taps the pay button, and sometimes a second time. Returns the answer of the checkout, or `undefined` if the
   * app has crashed.
   */
  async function pay(screen: BuyingScreen, round: number): Promise<Outcome | undefined> {
    const made = bank.createTap(Number(useLoginService().getMember()!.id), round, screen)
    const { price, fantasybucks } = made.shown
    tell(`They tap at $${price} and ${fantasybucks} Fantasy Bucks.`)
    tap = made
    outcomes = []
    read = []
    const way = price ? screen.ways()[0] : undefined
    const payment = screen.pay(way)
    if (chance(20)) await outlive(screen.pay(way))
    await outlive(payment)
    await settle()
    // The member reads the notices before the next tap.
    await vi.advanceTimersByTimeAsync(2000)
    tap = undefined
    if (isDead) return undefined
    const outcome = outcomes.pop()
    tell(`${outcome?.done ? 'Done' : 'Not done'}, sale: ${outcome?.sale?.id ?? 'none'}.`)
    if (!outcome?.sale) bank.checkNotices(made, notices)
    // The second tap does nothing.
    for (const one of outcomes) expect(one).toEqual({ done: false })
    return outcome
  }

  let shown: { open: () => Promise<BuyingScreen>; screen: BuyingScreen; life: number } | undefined

  /** Returns the screen that the member has opened. If the app has crashed since, they start it and open it again. */
  async function show(openScreen: () => Promise<BuyingScreen>): Promise<BuyingScreen> {
    if (isDead) await open(holder)
    if (shown?.open === openScreen && shown.life === life) return shown.screen
    const wasCalm = isCalm
    isCalm = true
    await settle()
    const screen = await outlive(openScreen())
    if (screen) {
      await screen.choose()
      shown = { open: openScreen, screen, life }
      await settle()
    }
    isCalm = wasCalm
    // If the app has crashed because of something that had begun before, open the screen again.
    return screen || show(openScreen)
  }

  /** Returns false if the app crashes before the operation has finished. */
  const outlive = <T>(act: Promise<T>): Promise<T | false> => Promise.race([death, act])

  // ------------------------------------------------------------- what members and the store do

  /** Decides at random how the store answers the next purchases. */
  function planAnswers(): void {
    for (let left = 3; phone && left > 0; left--) {
      const answer = pick(['canceled', 'failed', 'unavailable', 'waiting', 1] as const, next)
      phone.store.next(needsApproval && chance(70) ? 'waiting' : chance(30) ? answer : 'bought')
    }
  }

  const sold = (): Sold[] => phone?.state.store.sold ?? []

  /**
   * Returns the sale under which the game has recorded a purchase from the phone's store. `charge` is the payment id.
   */
  const saleOf = (charge: string) =>
    [...server.world.ledger].find(([key]) => key.endsWith(`|${charge.slice(0, 39)}`))?.[1]

  /** Payment ids of purchases that the store approved only after the member was told to wait. */
  const approved = new Set<string>()
  const waiting = () => sold().filter(({ state }) => state === 'waiting')

  function approve(): void {
    for (const { charge } of waiting()) {
      tell(`${charge} is approved.`)
      approved.add(charge)
    }
    phone?.store.approve()
  }

  /** Approves waiting purchases while the app is closed. */
  function approveClosed(): void {
    for (const one of waiting()) {
      tell(`${one.charge} is approved while the app is closed.`)
      approved.add(one.charge)
      one.state = 'paid'
    }
  }

  function refund(): void {
    const paid = sold().filter(({ state, canceled }) => state !== 'waiting' && !canceled)
    const unfinished = paid.filter(({ state }) => state === 'paid')
    if (!paid.length) return
    // The game refuses to record a refunded purchase, so let it record the slow orders first.
    arrive()
    const { charge } = pick(unfinished.length ? unfinished : paid, next)
    tell(`${charge} is refunded.`)
    phone!.store.refund(charge)
  }

  vi.mocked(ask).mockImplementation(async ({ title, choices }) => {
    const answers = Object.keys(choices)
    const luck = luckOf(title ?? '')
    const isWaiting = title === 'Awaiting Confirmation'
    const usual = isCalm || chance(isWaiting ? 40 : 80, luck) ? answers.at(-1) : answers[0]
    const answer = isCalm && 'again' in choices ? 'again' : usual!
    tell(`"${title}" ${answer}`)
    if (tap && answer === 'again' && isWaiting) tap.buysAgain++
    if (tap && answer === 'cancel' && /^Confirm/.test(title ?? '')) tap.hasDeclined = true
    if (isWaiting && chance(needsApproval ? 3 : 15, luck)) approve()
    return answer as never
  })
  vi.mocked(tellMember).mockImplementation(async (...texts) => tell(texts.join(': ')))

  /** The member enters their card, or cancels. Something may change elsewhere meanwhile. */
  async function typeCard({ answer }: NonNullable<typeof cardQuestion.value>): Promise<void> {
    await Promise.resolve()
    const luck = luckOf('card')
    const made = tap
    if (made && !isCalm && chance(20, luck)) {
      await changeElsewhere(made.screen)
      bank.checkNeed(made)
    }
    answer(isCalm || chance(85, luck) ? card : undefined)
  }
  const stopWatching = watch(cardQuestion, (question) => question && void typeCard(question), {
    flush: 'sync',
  })

  /**
   * True if the store doesn't sell a chosen product now. Google and Apple sell it again only after the last purchase of it
   * is finished, and another member may have made that one.
   */
  function isTaken({ team, choice, ways }: BuyingScreen): boolean {
    const { findPurchase } = usePaymentService()
    const isDue = ({ sku, price }: Offer) => price > 0 && !findPurchase(sku, team?.id)
    const skus = chosen(choice(), ways()[0]).flatMap((offer) => (isDue(offer) ? offer.sku : []))
    const buyer = Number(useLoginService().getMember()!.id)
    const isUnfinished = ({ state, canceled }: Sold) => kind !== 'amazon' && state === 'paid' && !canceled
    return sold().some(
      (one) => isUnfinished(one) && bank.tapOf(one.charge).member !== buyer && skus.includes(skuOf(one)),
    )
  }

  const saleOwner = (charge: string) => server.world.teams.get(saleOf(charge)?.teamid ?? '')?.member

  /**
   * Checks that the running app has told the store about every purchase that the game has recorded for this member.
   */
  async function finishWithoutRestart(): Promise<void> {
    if (!usePaymentService().getStore()) return
    await usePaymentService().check(true)
    await vi.advanceTimersByTimeAsync(10)
    const member = Number(useLoginService().getMember()!.id)
    const left = sold().filter(({ state, canceled }) => state === 'paid' && !canceled)
    expect(left.filter(({ charge }) => saleOwner(charge) === member)).toEqual([])
  }

  /**
   * Stops all random faults. Then each member opens the app once, so that it can finish all open orders and
   * purchases.
   */
  async function endFaults(users: string[]): Promise<void> {
    isCalm = true
    arrive()
    elsewhere.restore()
    await wait(200)
    approve()
    if (phone) phone.state.store.next = []
    if (!isDead) await finishWithoutRestart()
    for (const user of users) {
      await open(user)
      await usePaymentService().check(true)
      await vi.advanceTimersByTimeAsync(10)
    }
  }

  return {
    server,
    bank,
    kind,
    story,
    tell,
    next,
    chance,
    open,
    changeMember,
    planAnswers,
    outlive,
    needsApproval,
    sold,
    saleOf,
    refund,
    approve,
    changeElsewhere,
    wait,
    pay,
    show,
    phone: () => phone,
    endFaults,
    isTaken,
    hasRead: (text: RegExp) => read.some((notice) => text.test(notice)),
    /** Undoes the changes of prices and of the calendar. */
    async restoreGame() {
      elsewhere.restore()
      await vi.advanceTimersByTimeAsync(6000)
    },
    approved,
    close() {
      isDead = true
      elsewhere.restore()
      stopWatching()
      vi.useRealTimers()
    },
  }
}

/** The SKU of something that a phone's store has sold. */
export const skuOf = ({ product }: Sold): string => product.split('.').at(-1)!.toUpperCase()

export type RandomRun = ReturnType<typeof startRandomRun>
