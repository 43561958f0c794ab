import { defineStore } from 'pinia'
import { computed } from 'vue'
import { listen } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { noteOrder } from '@/app/present'
import { isRecord } from '@/app/readers'
import { exchange, isRefused, isUnreachable, Outdated, ServiceError, type Reply } from '@/app/request'
import { $flash } from '@/components/flash'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService } from '@/components/login/LoginService'
import { askForCard, forgetCard } from '@/components/payment/cards/askForCard'
import { chosen } from '@/components/payment/money'
import { decideOnEarlierOrder, needsOutcome } from '@/components/payment/orders/decideOnEarlierOrder'
import {
  acceptedAfterAll,
  findOutcome,
  mayStillArrive,
  type OrderOutcome,
} from '@/components/payment/orders/findOutcome'
import {
  mustReportSale,
  isFree,
  isKnownByPurchases,
  isSameOrder,
  usesPass,
  type OpenOrder,
} from '@/components/payment/orders/openOrder'
import { memberId, useOrderBook } from '@/components/payment/orders/OrderBook'
import { orderRequest } from '@/components/payment/orders/orderRequest'
import { contains, soldTrades, storeFields } from '@/components/payment/orders/storeFields'
import { buyAtStore, purchasesFor, unreportedPurchases } from '@/components/payment/stores/buyAtStore'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type {
  CheckoutRequest,
  OrderKind,
  Outcome,
  Purchase,
  Receipt,
  Sale,
  Tapped,
} from '@/components/payment/types'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { createOrderNumbers } from './createOrderNumbers'
import { currentHoldings, freezeOrder } from './freezeOrder'
import { cardQuestionText, confirmOrder, confirmTrades } from './questions'
import { renewOrder, TermsChanged } from './renewOrder'
import { wordings } from './wordings'

const log = logger('CheckoutService')

/** The longest time, in ms, that a member waits for the card window. */
const PATIENCE = 2000
/** The shortest time, in ms, in which a member can read what has changed. */
const READING = 1000

/** An empty reply doesn't say whether the game has recorded the order. So it must not sound like a refusal. */
const NO_ANSWER = 'Cannot access. Check network connection.'
const PAYMENT_STANDS = 'Your payment stands. The next try costs nothing.'

const pause = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))

/** Resolves when another screen opens. */
const untilLeft = () =>
  new Promise<void>((done) => {
    const stop = listen('screen:changed', () => {
      stop()
      done()
    })
  })

/**
 * Everything that is bought in the app goes through `pay`, one order at a time:
 *
 * 1. `freezeOrder` copies what the member has chosen at the tap.
 * 2. `settleEarlierOrders` finds out what became of orders whose reply was lost.
 * 3. `renewOrder` stops the order if its terms have become worse since the screen opened.
 * 4. `takePayment` asks for a card or buys from the phone's store.
 * 5. `record` sends the order to the game, whose reply is the receipt.
 * 6. `deliver` hands over what was paid for, such as a new lineup.
 */
export const useCheckoutService = defineStore('CheckoutService', () => {
  const login = useLoginService()
  const loader = useLoaderService()
  const book = useOrderBook()
  const payment = usePaymentService()
  const numbers = createOrderNumbers()
  /** Address of the screen on which the member tapped "Pay". If they leave it, the order stops before the payment. */
  let tappedOn = ''
  const hasLeft = () => location.hash !== tappedOn
  /** When an order has stopped because its terms had changed, in ms. */
  let changedAt = 0
  /** True once this order was sent to the game. */
  let isSent = false
  /**
   * What the member must learn about their money, whatever becomes of this order. For example, that the game has recorded
   * an earlier one.
   */
  let newsAboutPayment: string | undefined

  listen('event:logout', () => {
    numbers.forgetAll()
    forgetCard()
  })

  /**
   * Buys what the request contains, unless another order is running. If something fails, the member sees a notice.
   * After a success, the screen that called `pay` decides what to open.
   */
  async function pay(request: CheckoutRequest): Promise<Outcome> {
    // A second tap that comes too soon can't mean the changed terms: the member hasn't read them yet.
    if (book.busy || Math.abs(Date.now() - changedAt) < READING) return { done: false }
    book.busy = true
    tappedOn = location.hash
    newsAboutPayment = undefined
    isSent = false
    $flash()
    try {
      const outcome = await run(request)
      if (outcome.done && newsAboutPayment) $flash.keep('info', newsAboutPayment)
      return outcome
    } catch (reason) {
      if (reason instanceof TermsChanged) changedAt = Date.now()
      showProblem(request.kind, reason)
      return { done: false, refused: isRefused(reason) }
    } finally {
      loader.remove()
      book.busy = false
      if (isSent) noteOrder()
      // Tell the phone's store which purchases the game has recorded, and ask the game about an upgrade whose reply was
      // lost. This runs in the background.
      void payment.consume()
    }
  }

  async function run(made: CheckoutRequest): Promise<Outcome> {
    const wanted = made.choice()
    // The member has already paid for a team whose name was refused. They only need another name, so ignore the
    // chosen package.
    const isPaid = made.kind === 'team' && book.paidTeam
    // After a quick further tap, the order that has just succeeded is gone from the screen.
    if (!isPaid && !wanted.means && !chosen(wanted).length) return { done: false }
    const request: Tapped = isPaid ? { ...made, wanted: {}, direct: false } : { ...made, wanted }
    const order = freezeOrder(request, request.wanted)
    order.purchases = purchasesFor(order)
    if (hasLeft() || !(await confirmOrder(request))) return { done: false }
    loader.show('Preparing…')
    await payment.getStore()?.rest()
    let receipt: Receipt | undefined
    try {
      receipt = (await settleEarlierOrders(order, request)) ?? (await payAndRecord(order, request))
    } finally {
      if (!receipt) book.reserve(order.purchases)
    }
    return receipt ? deliver(order, receipt, request) : { done: false }
  }

  // ------------------------------------------------------------- orders whose reply was lost

  /**
   * Finds out if the game has recorded earlier orders, before the member pays for anything. If the same order was
   * recorded, returns its receipt.
   */
  async function settleEarlierOrders(
    order: OpenOrder,
    { details }: CheckoutRequest,
  ): Promise<Receipt | undefined> {
    for (const open of book.openOrders(order)) {
      const outcome: OrderOutcome = needsOutcome(open, order)
        ? await findOutcome(open, order.kind === 'team' && details ? { order, details } : undefined)
        : { isRecorded: false }
      const earlier = { ...open, paid: open.paid || outcome.isPaid }
      const isOwnAccount = !!earlier.member || !earlier.email || earlier.email === order.email
      if (outcome.isRecorded) {
        // The earlier order may have paid for a team whose name was refused. Only the account that made it can use
        // this payment, so keep the order when somebody else signs up.
        if (isOwnAccount) book.close(earlier)
        else book.write({ ...earlier, toldOthers: true })
      }
      if (outcome.receipt) takeRecords(earlier, outcome.receipt)
      switch (decideOnEarlierOrder(earlier, order, outcome)) {
        case 'return receipt':
          Object.assign(order, {
            transaction: earlier.transaction,
            paid: !isFree(earlier),
            purchases: earlier.purchases,
          })
          return outcome.receipt
        case 'stop':
          throw new Error(acceptedAfterAll(isOwnAccount && !!memberId()))
        case 'wait':
          throw new Error(mayStillArrive(isOwnAccount))
        case 'reuse number':
          continueEarlier(earlier, order)
          order.isRecorded = outcome.isRecorded
          break
        case 'discard':
          book.close(earlier)
          if (outcome.isRecorded && !isFree(earlier)) newsAboutPayment = acceptedAfterAll()
      }
    }
    return undefined
  }

  function continueEarlier(earlier: OpenOrder, order: OpenOrder): void {
    const { transaction, paid, purchases, items, fields, sent, balance, teams } = earlier
    Object.assign(order, { transaction, paid, sent, balance, teams })
    if (paid || isSameOrder(earlier, order)) order.purchases = purchases
    // The member has already paid for the things in the earlier order. Order the same ones, whatever they have chosen
    // now.
    if (paid) Object.assign(order, { items, fields })
    // The member made the earlier order as a visitor and has signed in since. Replace the visitor's copy, or the next
    // new team would get the same order number.
    if (earlier.member !== order.member) {
      book.close(earlier)
      book.write(order)
    }
  }

  // ------------------------------------------------------------- payment

  /**
   * Takes the payment, then sends the order to the game. Returns `undefined` if the member canceled or the phone's
   * store sold nothing.
   */
  async function payAndRecord(order: OpenOrder, request: Tapped): Promise<Receipt | undefined> {
    const paymentFields = await takePayment(order, request)
    if (paymentFields) return record(order, { ...request.details, ...paymentFields })
    giveUp(order)
    return undefined
  }

  /** Call this if the game has not accepted an order, or has not got it. The next try can use its number. */
  function giveUp(order: OpenOrder): void {
    // The game may still record an earlier try. So the order must stay open, and only the same order may use its number.
    // This isn't needed for purchases from a phone's store, because the game recognizes them.
    if (order.paid || (order.sent && !isKnownByPurchases(order))) return book.write(order)
    book.close(order)
    numbers.keep(order, false)
  }

  /**
   * Takes the payment, and returns the request fields that prove it. Returns `undefined` if the member canceled or
   * the phone's store sold nothing.
   */
  async function takePayment(order: OpenOrder, request: Tapped): Promise<Params | undefined> {
    const isReady = prepare(order, request)
    const waits: Promise<void>[] = [isReady]
    // Nothing is charged if the member leaves the screen. So they needn't wait for a slow connection.
    if (order.store) waits.push(untilLeft())
    // The card is charged only later, so members can type it meanwhile.
    if (order.store === 'Web') waits.push(pause(PATIENCE))
    await Promise.race(waits)
    if (order.store && hasLeft()) return undefined
    if (order.store !== 'Web') await isReady
    if (order.paid) return {}
    loader.hide()
    if (order.store === 'Web') return takeCard(order, request, isReady)
    forgetCard()
    const store = payment.getStore()
    if (!order.store || !store) return reportPurchases(order)
    const hasCharged = await buyAtStore(store, order)
    if (hasCharged === undefined) return undefined
    const { trades = [] } = request
    if (hasCharged && trades.length && !(await confirmTrades(trades))) return undefined
    return reportPurchases(order, order.purchases)
  }

  /** Compares the order with the present, and gets its number. */
  async function prepare(order: OpenOrder, request: Tapped): Promise<void> {
    await renewOrder(order, request)
    order.transaction ??= await numbers.numberFor(order)
  }

  async function takeCard(
    order: OpenOrder,
    request: Tapped,
    isReady: Promise<void>,
  ): Promise<Params | undefined> {
    const { button } = wordings[order.kind]
    const card = await askForCard({ button, question: cardQuestionText(request) }, isReady)
    if (!card) return undefined
    loader.show('Preparing…')
    await isReady
    // Something may have changed while the member typed their card, for example because trading has ended.
    await renewOrder(order, request)
    // The member has tapped "Buy" before they left. Tell them that the card wasn't charged.
    if (hasLeft()) throw new Error('Purchase canceled')
    return { ...card, ...reportPurchases(order) }
  }

  /**
   * Returns the request fields that tell the game what the phone's store has sold: for this order, and for earlier
   * ones that the game hasn't recorded yet.
   */
  function reportPurchases(order: OpenOrder, bought: Purchase[] = []): Params {
    const earlier = unreportedPurchases(order, bought)
    book.release(earlier)
    const purchases = [...bought, ...earlier]
    return { ...soldTrades(order, purchases), ...storeFields(purchases, order.store) }
  }

  // ------------------------------------------------------------- sending the order

  async function record(order: OpenOrder, paymentFields: Params): Promise<Receipt> {
    // Somebody else has signed in since the tap on "Pay". They must not pay for this order.
    if (order.member !== memberId()) throw new Outdated()
    const { url, data } = orderRequest(order)
    loader.show(
      !order.store ? wordings[order.kind].saving : order.store === 'Web' ? 'Purchasing…' : 'Saving…',
    )
    // Only what the member has right before the order can show later whether the game has recorded it.
    if (!order.sent) Object.assign(order, currentHoldings())
    isSent = true
    book.write({ ...order, sent: Date.now() })
    // If the reply gets lost, only the same order may use this number again.
    numbers.forget(order.kind)
    try {
      const reply = await exchange({
        action: 'POST',
        url,
        data: { ...data, ...paymentFields },
        missing: NO_ANSWER,
      })
      takeRecords(order, reply)
      if (!reply.sale) throw new ServiceError(NO_ANSWER)
      return reply as Receipt
    } catch (reason) {
      if (!isRefused(reason)) throw reason
      takeRecords(order, reason.reply)
      if (reason.reply.sale) return reason.reply as Receipt
      giveUp(order)
      // The game may have refused the order because the store has refunded a purchase, or because the member has got
      // the same on another device. Load both again, so that the next try doesn't report it.
      if (payment.getPending().length)
        await Promise.allSettled([payment.check(true), login.isLoggedIn() && login.reload()])
      const isKept = ({ transaction }: Purchase) =>
        order.purchases?.some((one) => one.transaction === transaction)
      if (payment.getPending().some(isKept)) newsAboutPayment = PAYMENT_STANDS
      throw reason
    }
  }

  function takeRecords(order: OpenOrder, { member, team }: Reply): void {
    if (isRecord(member)) login.updateMember(member, order.kind === 'team' && !order.member)
    if (isRecord(team) && team.id) login.updateTeam(team as { id: string })
  }

  // ------------------------------------------------------------- after the game has recorded the order

  async function deliver(order: OpenOrder, receipt: Receipt, request: CheckoutRequest): Promise<Outcome> {
    forgetCard()
    book.markRecorded((order.purchases ?? []).filter((one) => contains(receipt.sale, one)))
    book.close(order)
    if (receipt.error) return reportRefusedPart(order, receipt)
    try {
      const sale = (await request.deliver?.(receipt, order)) ?? receipt.sale
      trackSale(order, sale)
      return { done: true, sale }
    } catch (reason) {
      trackSale(order, receipt.sale)
      // The payment is recorded, but the lineup isn't saved. With the same number, the next try costs nothing. If the
      // reply got lost, the lineup may be saved all the same. Then the next order needs a number of its own.
      const isLost = isUnreachable(reason)
      if (!isLost) numbers.keep(order, true)
      showProblem(order.kind, reason)
      return { done: false, sale: receipt.sale }
    }
  }

  /**
   * The game has recorded the payment, but has refused a part of the order, usually the name of a new team. Tells the
   * member.
   */
  function reportRefusedPart(order: OpenOrder, receipt: Receipt): Outcome {
    const isPaid = order.paid || !isFree(order) || usesPass(order)
    const isPaidTeam = isPaid && order.kind === 'team'
    // Keep a free team, too: with the same package, the next try must have the same number.
    if (order.kind === 'team')
      book.write({ ...order, member: memberId(), sent: Date.now(), paid: isPaid, isNameRefused: true })
    else numbers.keep(order, true)
    if (!isPaidTeam) trackSale(order, receipt.sale)
    const payment = isPaidTeam ? PAYMENT_STANDS : acceptedAfterAll()
    showProblem(order.kind, new ServiceError('', receipt), isPaid ? payment : undefined)
    return { done: false, refused: true, sale: receipt.sale }
  }

  let tracked: Sale['id'] | undefined

  function trackSale(order: OpenOrder, sale: Sale): void {
    if (!mustReportSale(order) || sale.id === tracked) return
    tracked = sale.id
    useAnalyticsService().trackSale(sale)
  }

  function showProblem(kind: OrderKind, reason: unknown, aboutPayment?: string): void {
    log.warn('Not accepted:', reason)
    if (reason instanceof Outdated) return
    const given = reason instanceof ServiceError ? reason.reply.error || reason : reason
    const problem = given instanceof Error && !given.message ? wordings[kind].refused : given
    const isOffline = isUnreachable(reason) && !isSent
    $flash[isOffline ? 'untilOnline' : 'error']([problem, aboutPayment ?? newsAboutPayment].flat())
  }

  return { busy: computed(() => book.busy), pay }
})
