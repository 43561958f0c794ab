import { expect, it, onTestFailed, onTestFinished, vi } from 'vitest'
import { list } from '@/app/readers'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService, type Member } from '@/components/login/LoginService'
import { chosen, totals } from '@/components/payment/money'
import { mayLackName, type OpenOrder } from '@/components/payment/orders/openOrder'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Choice, Purchase, Sale } from '@/components/payment/types'
import { useRegistrationFormService } from '@/components/reg/RegistrationFormService'
import { isBelowComplete } from '../../../../local/service/world/orders'
import { pick } from '../../../../local/service/world/random'
import { namesOf } from '../../../../tests/bankStatement'
import { planPurchase, type BuyingScreen } from '../../../../tests/buyingScreens'
import { card, skuOf, startRandomRun, type RandomRun } from '../../../../tests/randomRun'

/*
 * Two members share a phone and its store account. They buy things while everything goes wrong: replies get lost, the
 * app crashes, the store fails, approves purchases late or refunds them. Meanwhile they use a second device, and the
 * game changes its prices and its calendar. Then everything works again, and the accounts must be right: nobody has
 * paid twice or more than the screen showed, and nobody has lost a purchase.
 */

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))
// When the app crashes, its requests never end. After the restart, no request may share the answer of one of those. So
// nothing is shared here without the member's token, which is new after each restart.
vi.mock(import('@/app/request'), async (load) => {
  const request = await load()
  return {
    ...request,
    ask: (question) => request.ask({ ...question, isPublic: false }),
    share: (_id, act) => act(),
  }
})

/** The first and the last run. To try others, enter for example `RUNS=1000-1499 npx vitest run randomRuns`. */
const [first = 0, last = 99] = process.env.RUNS?.split('-').map(Number) ?? []
const runs = Array.from({ length: last - first + 1 }, (_, index) => first + index)

it.each(runs)('run %i', async (seed) => {
  for (const level of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => {})
  const run = startRandomRun(seed)
  onTestFinished(run.close)
  onTestFailed(() => void process.stdout.write(`${run.story.join('\n')}\n`))
  const users = pick(
    [
      ['rich', 'basic'],
      ['premium', 'rowan'],
      ['exact', 'rich'],
      ['pass', 'rich'],
    ],
    run.next,
  )
  let holder = ''
  for (let round = 0; round < 4; round++) {
    // In each round, the app stays open, or it is restarted, or the other member uses the phone.
    const user = pick(users, run.next)
    if (holder && user !== holder && run.chance(50)) await run.changeMember(user)
    else if (user !== holder || run.chance(30)) await run.open(user)
    holder = user
    await buySomething(run, seed, round)
  }
  await run.endFaults(users)
  expect(run.bank.complaints).toEqual([])
  await expectNextOrderToWork(run, seed)
  await expectWayOn(run, seed)
  await vi.advanceTimersByTimeAsync(10)
  expectAllPurchasesInOrder(run)
  expectSafeRequests(run)
})

const signedIn = () => useLoginService().getMember()!

function tellWish({ tell }: RandomRun, { kind, team, choice, ways }: BuyingScreen): void {
  const wanted = namesOf(choice()).join(', ') || choice().means || 'nothing'
  const promo = choice().promo ? ` with the code ${choice().promo!.code}` : ''
  tell(`${signedIn().email} opens "${kind}" ${team?.id ?? ''} by ${ways()[0]} and wants ${wanted}${promo}.`)
}

/** A member wants something, and taps until they have it or give up. */
async function buySomething(run: RandomRun, seed: number, round: number): Promise<void> {
  const { next, chance, bank } = run
  const isSteady = run.needsApproval && chance(70)
  const open = planPurchase(run.server.world, `${seed}/${round}`, { isSteady })
  tellWish(run, await run.show(open))
  run.planAnswers()
  if (chance(30)) run.refund()
  const before = holdings(signedIn())
  const hasIt = () =>
    bank.hasRecorded(round) && (holdings(signedIn()) !== before || run.hasRead(/approved|accepted/))
  for (let tap = 0; tap < 5; tap++) {
    if (chance(tap ? 15 : 40)) await run.changeElsewhere(await run.show(open))
    if (tap && chance(50)) await run.wait(pick([5, 60, 200], next))
    if (chance(15)) run.approve()
    // Before tapping "Pay" again, the member sometimes uses a pending purchase directly, or the app checks with the
    // store.
    const { getPending, record, check } = usePaymentService()
    const pending = getPending().at(-1)
    if (tap && pending && chance(40)) await run.outlive(record(pending).catch(() => undefined))
    else if (tap && chance(30)) await run.outlive(check(true))

    const screen = await run.show(open)
    if (!screen.canPay()) await screen.choose()
    // The app may have found out meanwhile that the order was accepted, and has told the member.
    if (!screen.canPay() || hasIt()) return
    const choice = screen.choice()
    const outcome = await run.pay(screen, round)
    expect(bank.complaints).toEqual([])
    if (!outcome) continue
    expect([useOrderBook().busy, useLoaderService().loading]).toEqual([false, ''])
    // A paid team that only lacked a name keeps its package, whatever the member has chosen since.
    if (outcome.done && screen.kind !== 'team') expectListed(run, outcome.sale!, choice)
    if (outcome.done || outcome.sale) return
  }
}

/** What the member owns, as the screens show it. */
const holdings = ({ trades, fantasybucks, teams = [] }: Member) =>
  JSON.stringify([trades, fantasybucks, teams.map((team) => [team.id, team.code, team.protected])])

/**
 * Checks that the sale that the member has seen contains what they have bought. The game may have recorded some purchases
 * of the phone's store in an earlier sale.
 */
function expectListed({ bank }: RandomRun, { items }: Sale, choice: Choice): void {
  const has = (sku: string) =>
    list(items).some((item) => item.sku === sku) || bank.hasPurchase(Number(signedIn().id), sku)
  expect({ items, missing: chosen(choice).flatMap(({ sku }) => (!sku || has(sku) ? [] : sku)) }).toEqual({
    items,
    missing: [],
  })
}

/** Whatever has happened, the next order must work. */
async function expectNextOrderToWork(run: RandomRun, seed: number): Promise<void> {
  const open = (wish: number) =>
    run.show(planPurchase(run.server.world, `${seed}/next/${wish}`, { isCareful: true }))
  let screen = await open(0)
  for (let wish = 1; !screen.canPay(); wish++) screen = await open(wish)
  tellWish(run, screen)
  useRegistrationFormService().getDetails().teamname = 'At Last'
  const isTaken = run.isTaken(screen)
  const { sales } = run.server.world
  const before = sales.length
  const rest = signedIn().fantasybucks - totals(screen.choice()).fantasybucks
  let outcome = await run.pay(screen, 4)
  // If the reply to a sign-up was lost, the app may learn only at the next one that the game has accepted it. The member
  // reads this, and taps again.
  if (screen.kind === 'team' && run.hasRead(/accepted after all/)) {
    if (!screen.canPay()) return
    outcome = await run.pay(screen, 4)
  }
  expect(run.bank.complaints).toEqual([])
  expect(outcome?.done).toBe(!isTaken)
  // Without a new sale, the team was paid for by an earlier sign-up.
  if (sales.length > before) expect(signedIn().fantasybucks).toBe(rest)
}

/** If the app refuses an order because something has changed, one of the next taps must work. */
async function expectWayOn(run: RandomRun, seed: number): Promise<void> {
  const screen = await run.show(planPurchase(run.server.world, `${seed}/changed`, { isCareful: true }))
  if (!screen.canPay()) return
  tellWish(run, screen)
  useRegistrationFormService().getDetails().teamname = 'At Present'
  await run.changeElsewhere(screen)
  let outcome = await run.pay(screen, 5)
  await run.restoreGame()
  for (let tap = 0; tap < 3 && !outcome?.sale && screen.canPay(); tap++) outcome = await run.pay(screen, 5)
  expect(run.bank.complaints).toEqual([])
  expect(!!outcome?.sale || !screen.canPay() || run.isTaken(screen)).toBe(true)
}

/** Checks that no purchase from the phone's store is lost, and that the right member and team have got it. */
function expectAllPurchasesInOrder({ server, bank, kind: phone, sold, saleOf, approved }: RandomRun): void {
  const listed = saved<Purchase>('purchases').filter(({ recorded }) => !recorded)
  for (const one of sold()) {
    const { charge, quantity, state, canceled } = one
    const sku = skuOf(one)
    const sale = saleOf(charge)
    const { member, screen } = bank.tapOf(charge)
    const { kind } = screen
    const team = screen.team && String(screen.team.id)
    const facts = { charge, sku, state, member, kind, team }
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
    // If both members have asked for the same product, Amazon doesn't tell whose purchase was approved.
    if (phone !== 'amazon' || !approved.has(charge))
      expect({ ...facts, member: holder.member }).toEqual(facts)
    // If another team has got the purchase, the team for which it was made must have the same from elsewhere. After a late
    // approval, any team may get it for which the member wanted this product.
    const buyer = server.world.teams.get(team ?? '')
    const hasIt = buyer && (sku.startsWith('A') ? buyer.protected : !isBelowComplete(buyer))
    if (/^[RA]/.test(sku) && team && !approved.has(charge))
      expect({ ...facts, hasIt }).toEqual({ ...facts, hasIt: true })
    expect(sale.items.find((item) => item.sku === sku)?.quantity).toBe(quantity)
  }
  const orders = saved<OpenOrder>('orders')
  // An order for a new team may stay open: if the game refused the team's name, only the next sign-up finds out
  // whether the team is paid.
  expect(orders.filter((order) => !order.lacksOnlyName && !mayLackName(order))).toEqual([])
}

/** The orders or purchases that the app has saved on the device. */
const saved = <T>(name: 'orders' | 'purchases'): T[] =>
  JSON.parse(localStorage.getItem(`qor/orders/${name}`)?.replace(/^[^;]*;/, '') ?? '[]')

/** Checks that the app has never saved a card, and that no order was recorded twice under one number. */
function expectSafeRequests({ server, phone }: RandomRun): void {
  const kept = JSON.stringify(localStorage) + JSON.stringify(phone()?.state ?? '')
  expect(kept).not.toContain(card.creditcardnumber)
  for (const { fields } of server.sent.filter(({ fields }) => fields.creditcardnumber)) {
    expect(fields).toMatchObject({ transaction: expect.stringMatching(/./) })
    expect([fields.store, fields.type]).toEqual(
      expect.arrayContaining([expect.stringMatching(/Web|register/)]),
    )
  }
  const numbers = server.world.sales.flatMap(({ transaction }) => transaction || [])
  expect(new Set(numbers).size).toBe(numbers.length)
}
