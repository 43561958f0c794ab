import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFailed, onTestFinished, vi } from 'vitest'
import { watch } from 'vue'
import { forgetListeners, listen } from '@/app/events'
import { cents, list } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { ask } from '@/components/layout/popup'
import { seesLiveScores } from '@/components/login/access'
import { useLoginService, type Member, type Team } from '@/components/login/LoginService'
import { cardQuestion, forgetCard } from '@/components/payment/cards/askForCard'
import { chosen, totals, type Totals } from '@/components/payment/money'
import { bucksPacks, offersFor } from '@/components/payment/offers/offersFor'
import { mayLackName, type OpenOrder } from '@/components/payment/orders/openOrder'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { CheckoutRequest, Choice, Purchase, Sale } from '@/components/payment/types'
import { installPhone, type PhoneState } from '../../../../local/phone'
import { refusedNames } from '../../../../local/service/data/names'
import { pick, random } from '../../../../local/service/world/random'
import { startGameServer } from '../../../../tests/gameServer'
import { useCheckoutService } from './CheckoutService'

/*
 * Two members share a phone and its store account. They buy things while everything goes wrong: replies get lost, the
 * app crashes, the store fails, approves purchases late or refunds them. Then everything works again, and the
 * accounts must be right: nobody has paid twice, and nobody has lost a purchase.
 */

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

const card = {
  creditcardname: 'Some Body',
  creditcardnumber: '4012888888881881',
  creditcardtype: 'VS',
  creditcardexp: '0539',
  creditcardverif: '111',
}

type Sold = PhoneState['store']['sold'][number]

/**
 * Sets up one random run: the game's server, the phone with its store, and the members. They survive restarts of the
 * app.
 */
function startRandomRun(seed: number) {
  vi.useFakeTimers({ now: new Date(2026, 5, 10, 12), toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const next = random(seed, 'payments')
  const chance = (percent: number) => next() * 100 < percent
  const server = startGameServer('trading')
  // Computing points and ranks takes the server long, and orders don't need them. So send an empty reply instead.
  server.replies['.xml'] = { teams: [] }
  /** True for an iPhone on which a parent must approve purchases. */
  const needsApproval = chance(25)
  const kind = needsApproval ? 'iphone' : pick(['desk', 'google', 'iphone', 'amazon'] as const, next)
  const story: string[] = [`${seed}: ${kind}`]
  const tell = (...words: unknown[]) => void story.push(words.join(' '))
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
  async function inLife<T>(act: () => Promise<T>, risk: number): Promise<T> {
    const mine = life
    const never = new Promise<never>(() => {})
    const dies = !isCalm && chance(risk) && pick(['before', 'after'], next)
    if (dies === 'before') die()
    const isGone = () => isDead || mine !== life
    if (isGone()) return never
    try {
      const answer = await act()
      if (dies && !isGone()) die()
      return isGone() ? await never : answer
    } catch (reason) {
      if (isGone()) return never
      throw reason
    }
  }

  const reach = globalThis.fetch
  vi.stubGlobal('fetch', (address: string, options: { method: string; body?: string }) =>
    inLife(async () => (reportsRefund(options.body) ? refusal() : reach(address, options)), 7),
  )

  /** True if the request reports a purchase that the phone's store has refunded. The game refuses such orders. */
  const reportsRefund = (body = '') =>
    body.includes('payment=appstore') &&
    sold().some(
      ({ canceled, charge }) =>
        canceled && !saleOf(charge) && body.includes(encodeURIComponent(charge.slice(0, 39))),
    )
  const refusal = () => new Response(JSON.stringify({ error: 'This payment was refunded.' }))
  server.trouble.with = (path) => {
    if (server.late.length && chance(10)) arrive()
    if (isCalm || !/cgi|confirm/.test(path) || !chance(30)) return undefined
    const faults = ['dropped', 'lost', 'empty'] as const
    const fault = pick(/confirm|addsale/.test(path) ? ([...faults, 'late', 'late'] as const) : faults, next)
    tell(fault, path)
    if (fault !== 'late') return fault
    late.push({ round: payments.length - 1, since: Date.now() })
    if (chance(50)) die()
    return fault
  }

  // ------------------------------------------------------------- slow orders and what the members pay

  /** The orders for which the bank hasn't answered yet, in the same order as `server.late`. */
  const late: { round: number; since: number }[] = []
  /** The amounts that the members have paid in each round. A slow order counts for the round in which it was made. */
  const payments: { price: number; fantasybucks: number }[] = []
  const counted = { sales: server.world.sales.length, bucks: server.world.bucks.length }

  /** Adds all payments since the last call to this round. */
  function countPayments(round = payments.length - 1): void {
    const { sales, bucks } = server.world
    const payment = payments[round]
    for (const { total } of sales.slice(counted.sales)) if (payment) payment.price += Number(total)
    for (const { amount } of bucks.slice(counted.bucks)) if (payment) payment.fantasybucks -= amount
    Object.assign(counted, { sales: sales.length, bucks: bucks.length })
  }

  /** The bank answers, and the game records the slow orders. */
  function arrive(): void {
    countPayments()
    for (const carryOut of server.late.splice(0)) {
      tell('A slow order arrives.')
      carryOut()
      countPayments(late.shift()!.round)
    }
  }

  /** Lets time pass. The bank answers within three minutes. */
  async function wait(seconds: number): Promise<void> {
    if (late[0] && Date.now() + seconds * 1000 - late[0].since > 175_000) arrive()
    tell(seconds, 'seconds pass.')
    await vi.advanceTimersByTimeAsync(seconds * 1000)
  }

  /**
   * Lets the store's operations fail at random, before or after they have worked. Also checks that the app never
   * starts two at the same time.
   */
  function watchStore(): void {
    const { billing } = phone!.bridge
    const [mine, start] = [life, billing!.start]
    billing!.start = (products, delivered) =>
      start(products, (one) => mine === life && !isDead && delivered(one))
    let running = 0
    for (const name of ['start', 'buy', 'unfinished', 'finish'] as const) {
      const act = billing![name] as (...args: unknown[]) => Promise<unknown>
      Object.assign(billing!, {
        [name]: (...args: unknown[]) =>
          inLife(async () => {
            expect(running++).toBe(0)
            const fails = !isCalm && name !== 'buy' && chance(25)
            try {
              const answer = fails && chance(70) ? undefined : await act(...args)
              if (fails) throw new Error('The store does not answer.')
              return answer
            } finally {
              running--
            }
          }, 15),
      })
    }
  }

  /** Starts the app and signs this member in. */
  async function open(user: string): Promise<void> {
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
    forgetCard()
    cardQuestion.value = undefined
    setActivePinia(createPinia())
    if (kind !== 'desk') {
      phone = installPhone(kind, JSON.parse(JSON.stringify(phone?.state ?? {})))
      watchStore()
    }
    listen('flash:message', (told) => told.length && tell(JSON.stringify(told)))
    const settings = useSettingsService()
    await vi.waitUntil(() => settings.started, { interval: 1, timeout: 20_000 })
    await useGameService().load()
    await signIn(user)
    isCalm = wasCalm
    await outlive(
      usePaymentService()
        .init()
        .catch((reason) => tell('Not started:', reason)),
    )
    await vi.advanceTimersByTimeAsync(10)
    if (isDead) await open(user)
  }

  const signIn = (user: string) =>
    useLoginService().login({ email: `${user}@example.com`, password: 'birdie18' })

  /** The other member signs in on the running app. */
  async function changeMember(user: string): Promise<void> {
    tell('The other member signs in.')
    useLoginService().logout()
    isCalm = true
    const isIn = await outlive(signIn(user).then(() => vi.advanceTimersByTimeAsync(10)))
    isCalm = false
    if (isIn === false) await open(user)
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
    for (const { charge } of waiting()) approved.add(charge)
    phone?.store.approve()
  }

  /** Approves waiting purchases while the app is closed. */
  function approveClosed(): void {
    for (const one of waiting()) {
      tell('approved while closed:', one.charge)
      approved.add(one.charge)
      one.state = 'paid'
    }
  }

  function refund(): void {
    const paid = sold().filter(({ state, canceled }) => state !== 'waiting' && !canceled)
    const unfinished = paid.filter(({ state }) => state === 'paid')
    if (!paid.length) return
    const { charge } = pick(unfinished.length ? unfinished : paid, next)
    tell('refunded:', charge)
    phone!.store.refund(charge)
  }

  vi.mocked(ask).mockImplementation(async ({ title, choices }) => {
    const answers = Object.keys(choices)
    const isWaiting = title === 'Awaiting Confirmation'
    const usual = isCalm || chance(isWaiting ? 40 : 80) ? answers.at(-1) : answers[0]
    const answer = isCalm && 'again' in choices ? 'again' : usual
    tell(`"${title}"`, answer)
    if (isWaiting && chance(needsApproval ? 3 : 15)) approve()
    return answer as never
  })
  const stopWatching = watch(
    cardQuestion,
    (question) =>
      question && void Promise.resolve().then(() => question.answer(isCalm || chance(85) ? card : undefined)),
    { flush: 'sync' },
  )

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
    server.world.switches.upgrade = null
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
    wait,
    payments,
    countPayments,
    phone: () => phone,
    endFaults,
    approved,
    close() {
      isDead = true
      stopWatching()
      vi.useRealTimers()
    },
  }
}

type RandomRun = ReturnType<typeof startRandomRun>

/** Picks something that the app's screens would offer this member now. */
type Wanted = Omit<CheckoutRequest, 'choice'> & { choice: Choice }

function pickRequest({ next, chance, needsApproval }: RandomRun): Wanted {
  const { teams = [], fantasybucks } = useLoginService().getMember()!
  const terms = useGameService().getDetails().registration!
  const store = usePaymentService().getAvailable()[0]
  const upgrade = { id: '100127', code: 'C', price: 20 }
  const { trades, addons } = terms
  const packs = offersFor('packs', { trades })
  const forTeam = offersFor('upgrade', { packages: [upgrade], addons, trades })
  const forNew = offersFor('team', terms)
  const basic = teams.find((team) => !seesLiveScores(team))
  const open = teams.find((team) => seesLiveScores(team) && !team.protected)
  const active = teams.find((team) => 'CMHU'.includes(team.code!))
  const pack = needsApproval ? packs.packs[0] : pick(packs.packs, next)
  const possible: Wanted[] = []
  const add = (kind: CheckoutRequest['kind'], team: Team | undefined, choice: Choice) =>
    possible.push({ kind, team, choice, store })
  if (basic && forTeam.packages[0]) add('upgrade', basic, { package: forTeam.packages[0] })
  if (open && active === open && forTeam.addons[0])
    add('upgrade', open, { addons: forTeam.addons, trades: pick([pack, undefined], next) })
  if (active && pack) {
    add('packs', active, { trades: pack })
    add('trades', active, { trades: pack })
    if (packs.single) add('packs', active, { trades: packs.single, quantity: 1 + Math.floor(next() * 5) })
    if (fantasybucks >= 3200) add('packs', active, { trades: bucksPacks[0] })
  }
  const entry = pick(
    forNew.packages.filter(({ id }) => ['100070', '100069', 'seasonpass'].includes(id)),
    next,
  )
  if (teams.length < 4 && entry)
    add('team', undefined, {
      package: entry,
      addons: entry.code === 'C' ? pick([forNew.addons, []], next) : [],
    })
  const usual = possible.find(({ choice }) => needsApproval && choice.trades === pack)
  if (usual && chance(70)) return usual
  return pick(possible.length ? possible : [{ kind: 'packs', team: teams[0], choice: {} }], next)
}

/** Checks that the sale that the member has seen contains what they have bought. */
function expectListed({ items }: Sale, { choice, store }: Wanted): void {
  const skus = chosen(choice, store).flatMap(({ sku }) => sku || [])
  // The game may have recorded some purchases of a phone's store in an earlier sale.
  const isListed = (sku: string) => list(items).some((item) => item.sku === sku)
  expect({
    skus,
    items,
    isListed: skus[store === 'Web' ? 'every' : 'some'](isListed) || !skus.length,
  }).toEqual({ skus, items, isListed: true })
}

/** What the member owns, as the screens show it. */
const holdings = ({ trades, fantasybucks, teams = [] }: Member) =>
  JSON.stringify([trades, fantasybucks, teams.map((team) => [team.id, team.code, team.protected])])

/** The orders or purchases that the app has saved on the device. */
const saved = <T>(name: 'orders' | 'purchases'): T[] =>
  JSON.parse(localStorage.getItem(`qor/orders/${name}`)?.replace(/^[^;]*;/, '') ?? '[]')

const runs = Array.from({ length: 100 }, (_, seed) => seed)

it.each(runs)('run %i', async (seed) => {
  for (const level of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => {})
  const run = startRandomRun(seed)
  onTestFinished(run.close)
  onTestFailed(() => void process.stdout.write(`${run.story.join('\n')}\n`))
  const { server, next, chance, tell, sold, saleOf, approved } = run
  const users = pick(
    [
      ['rich', 'basic'],
      ['premium', 'rowan'],
      ['exact', 'rich'],
      ['pass', 'rich'],
    ],
    next,
  )
  let holder = ''
  const made = new Map<string, { user: string; kind: string; team?: string }>()
  const costs: Totals[] = []
  for (let round = 0; round < 4; round++) {
    // In each round, the app stays open, or it is restarted, or the other member uses the phone.
    const user = pick(users, next)
    if (holder && user !== holder && chance(50)) await run.changeMember(user)
    else if (user !== holder || chance(30)) await run.open(user)
    holder = user
    const before = holdings(useLoginService().getMember()!)
    const wanted = pickRequest(run)
    const cost = totals(wanted.choice, wanted.store)
    tell(`${user} wants ${wanted.kind} ${JSON.stringify(wanted.choice)} by ${wanted.store}`)
    run.planAnswers()
    if (chance(30)) run.refund()
    server.world.switches.upgrade = chance(10) ? false : null
    costs.push(cost)
    run.payments.push({ price: 0, fantasybucks: 0 })
    const charges = sold().length
    const hasIt = () => holdings(useLoginService().getMember()!) !== before
    let done = false
    for (let tap = 0; tap < 5 && !done; tap++) {
      if (tap && chance(50)) {
        await run.wait(pick([5, 60, 200], next))
        // The app has found out meanwhile that the order was accepted, and has told the member.
        if (hasIt()) break
      }
      // Before tapping "Pay" again, the member sometimes uses a pending purchase directly, or the app checks with the
      // store.
      const pending = usePaymentService().getPending().at(-1)
      if (tap && pending && chance(40)) {
        const applied = usePaymentService().record(pending)
        const sale = await run.outlive(applied.catch(() => undefined))
        if (sale === false) await run.open(user)
        if (sale || hasIt()) break
      }
      if (tap && chance(30)) {
        if ((await run.outlive(usePaymentService().check(true))) === false) await run.open(user)
        if (hasIt()) break
      }
      const { pay } = useCheckoutService()
      const deliver = async () => {
        if (chance(20)) throw new Error('Trading is closed.')
        return undefined
      }
      const request = {
        ...wanted,
        choice: () => wanted.choice,
        details:
          wanted.kind === 'team'
            ? { teamname: chance(20) ? refusedNames[0] : `Team ${seed}-${round}` }
            : undefined,
        deliver,
      }
      const first = run.outlive(pay(request))
      const secondTap = chance(20) && (await run.outlive(pay(request)))
      if (secondTap) expect(secondTap).toEqual({ done: false })
      const outcome = await first
      tell(outcome ? `done: ${outcome.done}, sale: ${outcome.sale?.id}` : 'Gone.')
      if (outcome) {
        expect([useOrderBook().busy, useLoaderService().loading]).toEqual([false, ''])
        done = outcome.done || !!outcome.sale
        // A paid team that only lacked a name keeps its package, whatever the member has chosen since.
        if (outcome.done && wanted.kind !== 'team') expectListed(outcome.sale!, wanted)
      } else {
        await run.open(user)
        done = hasIt()
      }
    }
    for (const { charge } of sold().slice(charges))
      made.set(charge, { user, kind: wanted.kind, team: wanted.team && String(wanted.team.id) })
    // The member may tap several times, but must pay only once.
    const bought = sold()
      .slice(charges)
      .filter(({ charge, canceled }) => !canceled && !approved.has(charge))
    expect(bought.length).toBeLessThanOrEqual(new Set(bought.map(({ product }) => product)).size)
    run.countPayments()
  }
  await run.endFaults(users)
  run.countPayments()
  for (const [round, { price, fantasybucks }] of run.payments.entries()) {
    const cost = costs[round]!
    expect([0, cost.fantasybucks]).toContain(fantasybucks)
    if (run.kind === 'desk') expect([0, cost.price]).toContain(cents(price))
  }
  // Whatever has happened, the next order must work.
  const last = pickRequest(run)
  const { fantasybucks } = useLoginService().getMember()!
  // Google and Apple don't sell a product again until the last purchase of it is finished, not even to another member.
  const skus = chosen(last.choice, last.store).map(({ sku }) => sku)
  const skuOf = ({ product }: Sold) => product.split('.').at(-1)!.toUpperCase()
  const isTaken = sold().some(
    (one) =>
      run.kind !== 'amazon' &&
      one.state === 'paid' &&
      !one.canceled &&
      skus.includes(skuOf(one)) &&
      made.get(one.charge)!.user !== users.at(-1),
  )
  const { done } = await useCheckoutService().pay({
    ...last,
    choice: () => last.choice,
    details: { teamname: 'At Last' },
  })
  expect(done).toBe(!isTaken)
  if (done)
    expect(useLoginService().getMember()!.fantasybucks).toBe(fantasybucks - totals(last.choice).fantasybucks)
  await vi.advanceTimersByTimeAsync(10)
  for (const { charge } of sold())
    if (!made.has(charge))
      made.set(charge, { user: users.at(-1)!, kind: last.kind, team: last.team && String(last.team.id) })

  const kept = JSON.stringify(localStorage) + JSON.stringify(run.phone()?.state ?? '')
  expect(kept).not.toContain(card.creditcardnumber)
  const listed = saved<Purchase>('purchases').filter(({ recorded }) => !recorded)
  for (const one of sold()) {
    const { charge, quantity, state, canceled } = one
    const sku = skuOf(one)
    const sale = saleOf(charge)
    const { user, kind, team } = made.get(charge)!
    const facts = { charge, sku, state, user, kind, team }
    // The app must remember exactly those purchases that the game hasn't recorded and the store hasn't refunded.
    expect({ ...facts, isListed: listed.some(({ transaction }) => transaction === charge) }).toEqual({
      ...facts,
      isListed: !sale && !canceled,
    })
    if (!canceled) expect({ ...facts, state: sale ? 'finished' : 'paid' }).toEqual(facts)
    if (!sale) continue
    // If a team's name was refused, the payment is recorded but there is no team yet.
    const holder = server.world.teams.get(sale.teamid!)
    if (!holder) continue
    const owner = server.world.members.get(holder.member!)!
    // If both members have asked for the same product, Amazon doesn't tell whose purchase was approved.
    if (run.kind !== 'amazon' || !approved.has(charge))
      expect({ ...facts, user: owner.email.split('@')[0] }).toEqual(facts)
    // A purchase that was approved late may go to another team for which the member wanted the same product.
    if (/^[RA]/.test(sku) && team && !approved.has(charge))
      expect({ ...facts, team: sale.teamid }).toEqual(facts)
    expect(sale.items.find((item) => item.sku === sku)?.quantity).toBe(quantity)
  }
  const orders = saved<OpenOrder>('orders')
  // An order for a new team may stay open: if the game refused the team's name, only the next sign-up finds out
  // whether the team is paid.
  expect(orders.filter((order) => !order.paid && !mayLackName(order))).toEqual([])
  for (const { fields } of server.sent.filter(({ fields }) => fields.creditcardnumber)) {
    expect(fields).toMatchObject({ transaction: expect.stringMatching(/./) })
    expect([fields.store, fields.type]).toEqual(
      expect.arrayContaining([expect.stringMatching(/Web|register/)]),
    )
  }
  const numbers = server.world.sales.flatMap(({ transaction }) => transaction || [])
  expect(new Set(numbers).size).toBe(numbers.length)
})
