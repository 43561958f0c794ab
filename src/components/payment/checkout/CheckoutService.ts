import { defineStore } from 'pinia'
import { computed } from 'vue'
import { listen } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { isRecord } from '@/app/readers'
import { exchange, Outdated, ServiceError, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService } from '@/components/login/LoginService'
import { askForCard, forgetCard } from '@/components/payment/cards/askForCard'
import { costs, isRepeat, needsNumber, type OpenOrder } from '@/components/payment/orders/openOrder'
import { memberId, useOrderBook } from '@/components/payment/orders/OrderBook'
import { orderRequest } from '@/components/payment/orders/orderRequest'
import { soldTrades, storeFields } from '@/components/payment/orders/storeFields'
import { acceptedAfterAll, isRefusal, outcomeOf } from '@/components/payment/orders/unknownOutcome'
import { buyAtStore, purchasesFor, ridersOf } from '@/components/payment/stores/buyAtStore'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type {
  CheckoutRequest,
  OrderKind,
  Outcome,
  Purchase,
  Recorded,
  Sale,
} from '@/components/payment/types'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { freezeOrder } from './freezeOrder'
import { cardWording, confirmed, confirmedTrades } from './questions'

const log = logger('CheckoutService')

interface Wording {
  /** On the button below a card. */
  button: string
  saving: string
  /** When the server gave no reason. */
  refused: string
  /** When it gave no answer that says anything. */
  missing: string
  /** When the game's calendar allows it no more. */
  closed: string
}

const wordings: Record<OrderKind, Wording> = {
  trades: {
    button: 'Purchase Trades',
    saving: 'Preparing…',
    refused: 'Trades not accepted',
    missing: 'Trading not available.',
    closed: 'Trading is closed.',
  },
  packs: {
    button: 'Purchase Trades',
    saving: 'Purchasing…',
    refused: 'Purchase not accepted',
    missing: 'Unknown error.',
    closed: 'Trades cannot be purchased at this time.',
  },
  upgrade: {
    button: 'Upgrade Team',
    saving: 'Upgrading…',
    refused: 'Upgrade not accepted',
    missing: 'Unknown error.',
    closed: 'Team upgrades are not available at this time.',
  },
  team: {
    button: 'Register Team',
    saving: 'Preparing…',
    refused: 'Registration not accepted',
    missing: 'Registration not available.',
    closed: 'Registration is closed.',
  },
}

/** A number under which nothing is recorded yet, or a sale whose lineup was refused. */
interface SpareNumber {
  transaction: string
  hasSale: boolean
  team?: string
}

/** Everything that is bought in the app goes through here, one order at a time. */
export const useCheckoutService = defineStore('CheckoutService', () => {
  const login = useLoginService()
  const loader = useLoaderService()
  const book = useOrderBook()
  const payment = usePaymentService()
  /** By kind of order: the next try carries the same number. */
  const spare = new Map<OrderKind, SpareNumber>()
  /** The screen with the order. Who has left it is asked for nothing on the next one. */
  let tappedOn = ''
  const hasLeft = () => location.hash !== tappedOn

  listen('event:logout', () => {
    spare.clear()
    forgetCard()
  })

  /**
   * From the tap to the outcome. A tap while another order is on its way does nothing. Whatever goes wrong is told
   * here; where the member lands after a success is the screen's affair.
   */
  async function pay(request: CheckoutRequest): Promise<Outcome> {
    if (book.busy) return { done: false }
    book.busy = true
    tappedOn = location.hash
    $flash()
    try {
      return await run(request)
    } catch (reason) {
      tell(request.kind, reason)
      const sale = reason instanceof ServiceError ? (reason.reply.sale as Sale) : undefined
      return { done: false, refused: isRefusal(reason), sale }
    } finally {
      loader.remove()
      book.busy = false
      // What stores have sold is finished there once the game knows of it. Nobody waits for that.
      void payment.getStore()?.settle()
    }
  }

  async function run(request: CheckoutRequest): Promise<Outcome> {
    const order = freezeOrder(request)
    order.purchases = purchasesFor(order)
    await request.check?.()
    if (hasLeft() || !(await confirmed(request))) return { done: false }
    loader.show('Preparing…')
    await payment.getStore()?.rest()
    let recorded: Recorded | undefined
    try {
      recorded = (await findRecorded(order, request)) ?? (await payAndRecord(order, request))
    } finally {
      if (!recorded) book.reserve(order.purchases)
    }
    return recorded ? settle(order, recorded, request) : { done: false }
  }

  // ------------------------------------------------------------- one number for all tries

  /** Orders whose outcome nobody knows are cleared up before anything else is paid. */
  async function findRecorded(order: OpenOrder, { details }: CheckoutRequest): Promise<Recorded | undefined> {
    for (const open of book.openOrders(order)) {
      const repeats = isRepeat(open, order)
      // The same order again is safe by its number. Only a card would have to be entered anew.
      const isUnknown = open.sent && (!repeats || open.store === 'Web')
      const recorded = isUnknown && (await outcomeOf(open, order.kind === 'team' ? details : undefined))
      if (recorded) {
        // A store's sale says nothing of the member, who is about to look for what it has brought.
        if (open.purchases?.length && login.isLoggedIn()) await login.reload()
        book.close(open)
        book.markRecorded(open.purchases ?? [])
        if (recorded !== true) takeRecords(open, recorded)
        if (repeats && recorded !== true) return recorded
        if (costs(order) || order.kind === 'team') throw new Error(acceptedAfterAll(open))
      } else if (open.kind === order.kind) {
        // What took nothing leaves no traces: under its number there may be a sale, which would come back instead.
        const mayHaveSale = open.sent && !repeats && !costs(open) && open.kind !== 'team'
        if (!mayHaveSale || goesOn(open, order)) order.transaction = open.transaction
        order.paid = open.paid
        if (repeats) order.purchases = open.purchases
        // A visitor's goes on as a member's. Left open, it would lend its number to the next new team as well.
        if (open.member !== order.member) book.close(open)
      } else if (!open.paid) book.close(open)
    }
    return undefined
  }

  /** A store charges whatever the game's calendar says, and the game then takes nothing. */
  function checkWindow({ kind, store, paid, items, purchases = [] }: OpenOrder): void {
    const isDue = !!store && !paid && items.some(({ id }) => !purchases.some((one) => one.id === id))
    const { isTrading, isUpgrade, isRegistration } = useGameService()
    const isOpen = { trades: isTrading, packs: isUpgrade, upgrade: isUpgrade, team: isRegistration }[kind]
    if (isDue && !isOpen() && !useSettingsService().debug) throw new Error(wordings[kind].closed)
  }

  async function payAndRecord(order: OpenOrder, request: CheckoutRequest): Promise<Recorded | undefined> {
    checkWindow(order)
    order.transaction ??= spareNumber(order) ?? (await newNumber(order))
    book.write(order)
    const payment = order.paid ? {} : await takePayment(order, request)
    if (payment) return record(order, { ...request.details, ...payment })
    keepNumber(order, false)
    book.close(order)
    return undefined
  }

  function keepNumber({ kind, transaction, team }: OpenOrder, hasSale: boolean): void {
    if (transaction) spare.set(kind, { transaction, hasSale, team })
  }

  function spareNumber(order: OpenOrder): string | undefined {
    const number = spare.get(order.kind)
    return number && (!number.hasSale || goesOn(number, order)) ? number.transaction : undefined
  }

  async function newNumber(order: OpenOrder): Promise<string | undefined> {
    try {
      const { transaction } = await login.getTransaction()
      if (transaction) return transaction
    } catch (reason) {
      log.warn('No transaction number:', reason)
      if (needsNumber(order) && reason instanceof ServiceError && !reason.refused) throw reason
    }
    if (needsNumber(order)) throw new Error('Cannot save. Try again later.')
    return undefined
  }

  // ------------------------------------------------------------- payment

  /** What the request needs besides the order; nothing when the member stopped, or the store didn't sell. */
  async function takePayment(order: OpenOrder, request: CheckoutRequest): Promise<Params | undefined> {
    if (order.store !== 'Web') forgetCard()
    loader.hide()
    if (order.store && hasLeft()) return undefined
    if (order.store === 'Web') {
      const { button } = wordings[order.kind]
      const card = await askForCard({ button, question: cardWording(request) })
      return card && { ...card, ...reported(order) }
    }
    const store = payment.getStore()
    if (!order.store || !store) return reported(order)
    const hasCharged = await buyAtStore(store, order)
    if (hasCharged === undefined) return undefined
    const { trades = [] } = request
    if (hasCharged && trades.length && !(await confirmedTrades(trades))) return undefined
    return reported(order, order.purchases)
  }

  /** Everything that stores have sold and the game is to hear of now. */
  function reported(order: OpenOrder, bought: Purchase[] = []): Params {
    const riders = ridersOf(order, bought)
    book.release(riders)
    const purchases = [...bought, ...riders]
    return { ...soldTrades(order, purchases), ...storeFields(purchases, order.store) }
  }

  // ------------------------------------------------------------- recorded with the game

  async function record(order: OpenOrder, payment: Params): Promise<Recorded> {
    // Somebody else has signed in meanwhile: nobody pays for him.
    if (order.member !== memberId()) throw new Outdated()
    const { url, data } = orderRequest(order)
    const { saving, missing } = wordings[order.kind]
    loader.show(!order.store ? saving : order.store === 'Web' ? 'Purchasing…' : 'Saving…')
    book.write({ ...order, sent: true })
    try {
      const reply = await exchange({ action: 'POST', url, data: { ...data, ...payment }, missing })
      takeRecords(order, reply)
      if (!reply.sale) throw new ServiceError(missing)
      return reply as Recorded
    } catch (reason) {
      if (isRefusal(reason)) refuse(order, reason.reply)
      throw reason
    }
  }

  /** Nothing was taken, and the number stays good; or the new team alone was refused, and the payment stands. */
  function refuse(order: OpenOrder, reply: Reply): void {
    takeRecords(order, reply)
    book.close(order)
    if (reply.sale) book.write({ ...order, member: memberId(), paid: true })
    else keepNumber(order, false)
    // What the store has given back must not spoil the next try as well.
    if (payment.getPending().length) void payment.check(true)
  }

  function takeRecords(order: OpenOrder, { member, team }: Reply): void {
    if (isRecord(member)) login.updateMember(member, order.kind === 'team' && !order.member)
    if (isRecord(team) && team.id) login.updateTeam(team as { id: string })
  }

  // ------------------------------------------------------------- the outcome

  async function settle(order: OpenOrder, reply: Recorded, { deliver }: CheckoutRequest): Promise<Outcome> {
    forgetCard()
    book.markRecorded(order.purchases ?? [])
    book.close(order)
    spare.delete(order.kind)
    try {
      const sale = (await deliver?.(reply)) ?? reply.sale
      track(order, sale)
      return { done: true, sale }
    } catch (reason) {
      // The payment stands. What was bought is there for the next try, which goes on under the same number.
      track(order, reply.sale)
      keepNumber(order, true)
      tell(order.kind, reason)
      return { done: false, sale: reply.sale }
    }
  }

  let tracked: Sale['id'] | undefined

  function track(order: OpenOrder, sale: Sale): void {
    // The web counts new teams by itself, but for those that a store has sold.
    if ((order.kind === 'team' && !order.purchases?.length) || sale.id === tracked) return
    tracked = sale.id
    useAnalyticsService().trackSale(sale)
  }

  function tell(kind: OrderKind, reason: unknown): void {
    log.warn('Not accepted:', reason)
    if (reason instanceof Outdated) return
    const given = reason instanceof ServiceError ? reason.reply.error || reason : reason
    $flash.error(given instanceof Error && !given.message ? wordings[kind].refused : given)
  }

  return { busy: computed(() => book.busy), pay }
})

/** The number of a sale serves the same team's next try, as long as nothing new is bought. */
const goesOn = (sale: { team?: string }, order: OpenOrder): boolean =>
  sale.team === order.team && !costs(order)
