import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFailed, onTestFinished, vi } from 'vitest'
import { watch } from 'vue'
import { forgetListeners, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { ask } from '@/components/layout/popup'
import { seesLiveScores } from '@/components/login/access'
import { useLoginService, type Member, type Team } from '@/components/login/LoginService'
import { cardQuestion, forgetCard } from '@/components/payment/cards/askForCard'
import { totals } from '@/components/payment/money'
import { bucksPacks, offersFor } from '@/components/payment/offers/offersFor'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { CheckoutRequest } from '@/components/payment/types'
import { installPhone, type PhoneState } from '../../../../local/phone'
import { pick, random } from '../../../../local/service/world/random'
import { startGameServer } from '../../../../tests/gameServer'
import { useCheckoutService } from './CheckoutService'

/*
 * Members buy whatever there is while everything goes wrong: replies get lost, the app dies, stores change their
 * minds. Then all comes back, and the books have to agree: nobody has paid twice, and nothing paid for is gone.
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

/** All that outlives the app: the game's server, the phone with its store, the members. */
function createStorm(seed: number) {
  vi.useFakeTimers({ now: new Date(2026, 5, 10, 12), toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const next = random(seed, 'payments')
  const chance = (percent: number) => next() * 100 < percent
  const server = startGameServer('trading')
  // Points and ranks take the server longer than all the rest.
  server.replies['.xml'] = { teams: [] }
  const kind = pick(['desk', 'google', 'iphone', 'amazon'] as const, next)
  const story: string[] = [`${seed}: ${kind}`]
  const tell = (...words: unknown[]) => void story.push(words.join(' '))
  let isCalm = false
  let phone: ReturnType<typeof installPhone> | undefined

  // ------------------------------------------------------------- lives of the app

  let life = 0
  let isDead = false
  let end = () => {}
  let death = new Promise<false>(() => {})

  function die(): void {
    isDead = true
    vi.clearAllTimers()
    tell('The app dies.')
    end()
  }

  /** An app that has died hears of nothing any more, and does nothing. */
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
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => inLife(() => reach(...request), 7))
  server.trouble.with = (path) => {
    if (isCalm || !/cgi|confirm/.test(path) || !chance(30)) return undefined
    const fault = pick(['dropped', 'lost', 'empty'] as const, next)
    tell(fault, path)
    return fault
  }

  /** At each store one thing goes on at a time. */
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
            if (!isCalm && name !== 'buy' && chance(25)) {
              running--
              throw new Error('The store does not answer.')
            }
            return act(...args).finally(() => running--)
          }, 15),
      })
    }
  }

  /** Starts the app, with this member signed in. */
  async function open(user: string): Promise<void> {
    // The former app stops wherever it is.
    isDead = true
    await new Promise(setImmediate)
    vi.clearAllTimers()
    life++
    isDead = false
    death = new Promise((resolve) => (end = () => resolve(false)))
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
    await useLoginService().login({ email: `${user}@example.com`, password: 'birdie18' })
    isCalm = wasCalm
    await outlive(
      usePaymentService()
        .init()
        .catch((reason) => tell('Not started:', reason)),
    )
    await vi.advanceTimersByTimeAsync(10)
    if (isDead) await open(user)
  }

  /** False when the app has died meanwhile. */
  const outlive = <T>(act: Promise<T>): Promise<T | false> => Promise.race([death, act])

  // ------------------------------------------------------------- the member's hand

  /** The store's answers to the next purchases. */
  function moods(): void {
    for (let left = 3; phone && left > 0; left--) {
      const mood = pick(['canceled', 'failed', 'unavailable', 'waiting', 1] as const, next)
      phone.store.next(chance(30) ? mood : 'bought')
    }
  }

  const sold = (): Sold[] => phone?.state.store.sold ?? []

  /** Bought long ago, as far as the member knows. */
  const approved = new Set<string>()

  function approve(): void {
    for (const { state, charge } of sold()) if (state === 'waiting') approved.add(charge)
    phone?.store.approve()
  }

  vi.mocked(ask).mockImplementation(async ({ title, choices }) => {
    const answers = Object.keys(choices)
    const usual = isCalm || chance(80) ? answers.at(-1) : answers[0]
    const answer = isCalm && 'again' in choices ? 'again' : usual
    tell(`"${title}"`, answer)
    if (title === 'Awaiting Confirmation' && chance(50)) approve()
    return answer as never
  })
  const stopWatching = watch(
    cardQuestion,
    (question) =>
      question && void Promise.resolve().then(() => question.answer(isCalm || chance(85) ? card : undefined)),
    { flush: 'sync' },
  )

  /** All comes back; what could still be settled is. */
  async function clearSky(users: string[]): Promise<void> {
    isCalm = true
    server.world.switches.upgrade = null
    approve()
    if (phone) phone.state.store.next = []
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
    moods,
    outlive,
    sold,
    phone: () => phone,
    clearSky,
    approved,
    close() {
      isDead = true
      stopWatching()
      vi.useRealTimers()
    },
  }
}

type Storm = ReturnType<typeof createStorm>

/** Something that a member could want now, as the screens would offer it. */
function findWish({ next }: Storm): CheckoutRequest {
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
  const pack = pick(packs.packs, next)
  const wishes: CheckoutRequest[] = []
  const add = (kind: CheckoutRequest['kind'], team: Team | undefined, choice: CheckoutRequest['choice']) =>
    wishes.push({ kind, team, choice, store })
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
    forNew.packages.filter(({ id }) => id === '100070' || id === '100069'),
    next,
  )
  if (teams.length < 4 && entry)
    add('team', undefined, {
      package: entry,
      addons: entry.code === 'C' ? pick([forNew.addons, []], next) : [],
    })
  return pick(wishes.length ? wishes : [{ kind: 'packs', team: teams[0], choice: {} }], next)
}

/** What the member sees of it on the screens. */
const holdings = ({ trades, fantasybucks, teams = [] }: Member) =>
  JSON.stringify([trades, fantasybucks, teams.map((team) => [team.id, team.code, team.protected])])

const runs = Array.from({ length: 100 }, (_, seed) => seed)

it.each(runs)('run %i', async (seed) => {
  for (const level of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => {})
  const storm = createStorm(seed)
  onTestFinished(storm.close)
  onTestFailed(() => void process.stdout.write(`${storm.story.join('\n')}\n`))
  const { server, next, chance, tell, sold, approved } = storm
  const users = pick(
    [
      ['rich', 'basic'],
      ['premium', 'rowan'],
      ['exact', 'rich'],
    ],
    next,
  )
  let holder = ''
  const made = new Map<string, { user: string; kind: string; team?: string }>()
  for (let round = 0; round < 4; round++) {
    // The app stays open, is opened anew, or somebody else takes the phone.
    const user = pick(users, next)
    if (user !== holder || chance(30)) await storm.open(user)
    holder = user
    const before = holdings(useLoginService().getMember()!)
    const wish = findWish(storm)
    const cost = totals(wish.choice, wish.store)
    tell(`${user} wants ${wish.kind} ${JSON.stringify(wish.choice)} by ${wish.store}`)
    storm.moods()
    server.world.switches.upgrade = chance(10) ? false : null
    const account = () => server.world.members.get(Number(useLoginService().getMember()!.id))!
    const bucks = account().fantasybucks
    const [charges, sales] = [sold().length, server.world.sales.length]
    const hasIt = () => holdings(useLoginService().getMember()!) !== before
    let done = false
    for (let tap = 0; tap < 5 && !done; tap++) {
      // Now and then the member looks again before the next try.
      if (tap && chance(30)) {
        if ((await storm.outlive(usePaymentService().check(true))) === false) await storm.open(user)
        if (hasIt()) break
      }
      const { pay } = useCheckoutService()
      const deliver = async () => {
        if (chance(20)) throw new Error('Trading is closed.')
        return undefined
      }
      const request = {
        ...wish,
        details: wish.kind === 'team' ? { teamname: `Team ${seed}-${round}` } : undefined,
        deliver,
      }
      const first = storm.outlive(pay(request))
      if (chance(20)) expect(await pay(request)).toEqual({ done: false })
      const outcome = await first
      tell(outcome ? `done: ${outcome.done}, sale: ${outcome.sale?.id}` : 'Gone.')
      if (outcome) {
        expect([useOrderBook().busy, useLoaderService().loading]).toEqual([false, ''])
        done = outcome.done || !!outcome.sale
      } else {
        await storm.open(user)
        done = hasIt()
      }
    }
    for (const { charge } of sold().slice(charges))
      made.set(charge, { user, kind: wish.kind, team: wish.team && String(wish.team.id) })
    // One wish is paid once, however often the member had to tap.
    const bought = sold()
      .slice(charges)
      .filter(({ state, charge }) => state !== 'waiting' && !approved.has(charge))
    expect(bought.length).toBeLessThanOrEqual(new Set(bought.map(({ product }) => product)).size)
    expect([bucks, bucks - cost.fantasybucks]).toContain(account().fantasybucks)
    if (storm.kind === 'desk') {
      const paid = server.world.sales.slice(sales).reduce((sum, { total }) => sum + Number(total), 0)
      expect([0, cost.price]).toContain(Math.round(paid * 100) / 100)
    }
  }
  await storm.clearSky(users)
  // Nothing of all that stands in the way of the next order.
  const last = findWish(storm)
  const { fantasybucks } = useLoginService().getMember()!
  expect(await useCheckoutService().pay({ ...last, details: { teamname: 'At Last' } })).toMatchObject({
    done: true,
  })
  expect(useLoginService().getMember()!.fantasybucks).toBe(fantasybucks - totals(last.choice).fantasybucks)
  await vi.advanceTimersByTimeAsync(10)
  for (const { charge } of sold())
    if (!made.has(charge))
      made.set(charge, { user: users.at(-1)!, kind: last.kind, team: last.team && String(last.team.id) })

  const kept = JSON.stringify(localStorage) + JSON.stringify(storm.phone()?.state ?? '')
  expect(kept).not.toContain(card.creditcardnumber)
  for (const { charge, product, quantity, state } of sold()) {
    const sku = product.split('.').at(-1)!.toUpperCase()
    const sale = server.world.ledger.get(`${sku}|${charge.slice(0, 39)}`)
    const { user, kind, team } = made.get(charge)!
    const facts = { charge, sku, state, user, kind, team }
    // Finished at the store is what the game knows, and nothing else. All the rest still waits.
    expect({ ...facts, state: sale ? 'finished' : 'paid' }).toEqual(facts)
    if (!sale) {
      expect(kept).toContain(charge)
      continue
    }
    const owner = server.world.members.get(server.world.teams.get(sale.teamid!)!.member!)!
    expect({ ...facts, user: owner.email.split('@')[0] }).toEqual(facts)
    // What is approved late may go to another team that was to get the same.
    if (/^[RA]/.test(sku) && team && !approved.has(charge))
      expect({ ...facts, team: sale.teamid }).toEqual(facts)
    expect(sale.items.find((item) => item.sku === sku)?.quantity).toBe(quantity)
  }
  const orders = JSON.parse(localStorage.getItem('qor/orders/orders')?.replace(/^[^;]*;/, '') ?? '[]')
  expect(orders).toEqual([])
  for (const { fields } of server.sent.filter(({ fields }) => fields.creditcardnumber)) {
    expect(fields).toMatchObject({ transaction: expect.stringMatching(/./) })
    expect([fields.store, fields.type]).toEqual(
      expect.arrayContaining([expect.stringMatching(/Web|register/)]),
    )
  }
  const numbers = server.world.sales.flatMap(({ transaction }) => transaction || [])
  expect(new Set(numbers).size).toBe(numbers.length)
})
