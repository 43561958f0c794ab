import { defineStore } from 'pinia'
import { computed } from 'vue'
import { listen } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { noteOrder } from '@/app/present'
import { isRecord } from '@/app/readers'
import { exchange, isRefused, isUnreachable, Outdated, ServiceError, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService } from '@/components/login/LoginService'
import { askForCard, cardQuestion } from '@/components/payment/cards/askForCard'
import { chosen, saleNumber } from '@/components/payment/money'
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
  needsNumber,
  usesPass,
  type OpenOrder,
} from '@/components/payment/orders/openOrder'
import { memberId, NO_ROOM, useOrderBook } from '@/components/payment/orders/OrderBook'
import { orderRequest } from '@/components/payment/orders/orderRequest'
import { contains, soldTrades, storeFields } from '@/components/payment/orders/storeFields'
import { buyAtStore, purchasesFor, unreportedPurchases } from '@/components/payment/stores/buyAtStore'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Attempt, CheckoutRequest, Outcome, Purchase, Receipt, Sale } from '@/components/payment/types'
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

/** True if the member has left the screen on which they tapped "Pay". Then nothing is charged any more. */
const hasLeft = ({ address }: Attempt): boolean => location.hash !== address

const untilLeft = (attempt: Attempt) =>
  new Promise<void>((done) => {
    if (hasLeft(attempt)) return done()
    const stop = listen('screen:changed', () => {
      if (!hasLeft(attempt)) return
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
  /** Why the last order was stopped, and when (in ms). */
  let stopped = { why: '', at: 0 }

  listen('event:logout', () => {
    numbers.forgetAll()
    cardQuestion.value?.answer()
  })

  /**
   * Buys what the request contains, unless another order is running. If something fails, the member sees a notice.
   * After a success, the screen that called `pay` decides what to open.
   */
  async function pay(request: CheckoutRequest): Promise<Outcome> {
    // A second tap that comes too soon can't mean the changed terms: the member hasn't read them yet.
    if (book.busy || Math.abs(Date.now() - stopped.at) < READING) return { done: false }
    book.busy = true
    const attempt: Attempt = { ...request, wanted: {}, address: location.hash, accepted: stopped.why }
    $flash()
    try {
      const outcome = await run(attempt)
      if (outcome.done && attempt.aboutPayment) $flash.keep('info', attempt.aboutPayment)
      // The member has opened another screen meanwhile, for example from a notification. Confirm the order there.
      if (outcome.done && hasLeft(attempt)) confirmElsewhere(attempt, outcome.sale)
      return outcome
    } catch (reason) {
      if (reason instanceof TermsChanged) stopped = { why: reason.message, at: Date.now() }
      showProblem(attempt, reason)
      return { done: false, refused: isRefused(reason) }
    } finally {
      loader.remove()
      book.busy = false
      if (attempt.isSent) noteOrder()
      // Tell the phone's store which purchases the game has recorded, and ask the game about an upgrade whose reply was
      // lost. This runs in the background.
      void payment.consume()
    }
  }

  async function run(attempt: Attempt): Promise<Outcome> {
    const wanted = attempt.choice()
    // The member has already paid for a team whose name was refused. They only need another name, so ignore the
    // chosen package, and don't ask whether they want a free team.
    if (attempt.kind === 'team' && book.paidTeam) attempt.direct = false
    // After a quick further tap, the order that has just succeeded is gone from the screen.
    else if (!wanted.means && !chosen(wanted).length) return { done: false }
    else attempt.wanted = wanted
    const order = freezeOrder(attempt, attempt.wanted)
    order.purchases = purchasesFor(order)
    if (hasLeft(attempt) || !(await confirmOrder(attempt))) return { done: false }
    loader.show('Preparing…')
    await payment.getStore()?.rest()
    let receipt: Receipt | undefined
    try {
      receipt = (await settleEarlierOrders(order, attempt)) ?? (await payAndRecord(order, attempt))
    } finally {
      if (!receipt) keepPurchases(order, attempt)
    }
    return receipt ? deliver(order, receipt, attempt) : { done: false }
  }

  /**
   * Keeps what the phone's store has sold for the next try. Once the member leaves the screen, they get it without
   * another tap.
   */
  function keepPurchases({ purchases }: OpenOrder, attempt: Attempt): void {
    if (!purchases?.length) return
    book.reserve(purchases)
    void untilLeft(attempt).then(() => {
      book.release(purchases)
      return payment.consume()
    })
  }

  // ------------------------------------------------------------- orders whose reply was lost

  /**
   * Finds out if the game has recorded earlier orders, before the member pays for anything. If the same order was
   * recorded, returns its receipt.
   */
  async function settleEarlierOrders(order: OpenOrder, attempt: Attempt): Promise<Receipt | undefined> {
    const { details } = attempt
    for (const open of book.openOrders(order)) {
      const outcome: OrderOutcome = needsOutcome(open, order)
        ? await findOutcome(open, order.kind === 'team' && details ? { order, details } : undefined)
        : { isRecorded: false }
      const earlier = { ...open, lacksOnlyName: open.lacksOnlyName || outcome.lacksOnlyName }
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
            lacksOnlyName: !!outcome.receipt?.error && !isFree(earlier),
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
          if (outcome.isRecorded && !isFree(earlier)) attempt.aboutPayment = acceptedAfterAll()
      }
    }
    return undefined
  }

  function continueEarlier(earlier: OpenOrder, order: OpenOrder): void {
    const { transaction, lacksOnlyName, purchases, items, fields, sent, balance, teams } = earlier
    Object.assign(order, { transaction, lacksOnlyName, sent, balance, teams })
    if (lacksOnlyName || isSameOrder(earlier, order)) order.purchases = purchases
    // The member has already paid for the things in the earlier order. Order the same ones, whatever they have chosen
    // now.
    if (lacksOnlyName) Object.assign(order, { items, fields })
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
  async function payAndRecord(order: OpenOrder, attempt: Attempt): Promise<Receipt | undefined> {
    const isReady = prepare(order, attempt)
    const waits = [isReady]
    // If the member leaves the screen, the order ends without a payment. Don't wait for a slow connection then.
    if (order.store) waits.push(untilLeft(attempt))
    // Members can type their card meanwhile: `takeCard` waits for `isReady` before the card is charged.
    if (order.store === 'Web') waits.push(pause(PATIENCE))
    await Promise.race(waits)

    const isPossible = !order.store || !hasLeft(attempt)
    const paymentFields = isPossible && (await takePayment(order, attempt, isReady))
    if (paymentFields) return record(order, attempt, paymentFields)
    giveUp(order)
    return undefined
  }

  /** Call this if the game has not accepted an order, or has not got it. The next try can use its number. */
  function giveUp(order: OpenOrder): void {
    // The game may still record an earlier try. So the order must stay open, and only the same order may use its number.
    // This isn't needed for purchases from a phone's store, because the game recognizes them.
    if (order.lacksOnlyName || (order.sent && !isKnownByPurchases(order))) return void book.write(order)
    book.close(order)
    numbers.keep(order, false)
  }

  /**
   * Takes the payment, and returns the request fields that prove it. Returns `undefined` if the member canceled or
   * the phone's store sold nothing.
   */
  async function takePayment(
    order: OpenOrder,
    attempt: Attempt,
    isReady: Promise<void>,
  ): Promise<Params | undefined> {
    if (order.lacksOnlyName) return isReady.then(() => ({}))
    loader.hide()
    if (order.store === 'Web') return takeCard(order, attempt, isReady)
    const store = payment.getStore()
    if (!order.store || !store) return reportPurchases(order)
    const hasCharged = await buyAtStore(store, order)
    if (hasCharged === undefined) return undefined
    const { trades = [] } = attempt
    if (hasCharged && trades.length && !(await confirmTrades(trades))) return undefined
    return reportPurchases(order, order.purchases)
  }

  /** Compares the order with the present, and gets its number. */
  async function prepare(order: OpenOrder, attempt: Attempt): Promise<void> {
    await renewOrder(order, attempt)
    order.transaction ??= await numbers.numberFor(order)
  }

  async function takeCard(
    order: OpenOrder,
    attempt: Attempt,
    isReady: Promise<void>,
  ): Promise<Params | undefined> {
    const { button } = wordings[order.kind]
    const { firstname, lastname } = login.getMember() ?? attempt.details ?? {}
    const name = firstname && lastname ? `${firstname} ${lastname}` : undefined
    const card = await askForCard({ button, name, question: cardQuestionText(attempt) }, isReady)
    if (!card) return undefined
    loader.show('Preparing…')
    await isReady
    // Something may have changed while the member typed their card, for example because trading has ended.
    await renewOrder(order, attempt)
    // The member has tapped "Buy" before they left. Tell them that the card wasn't charged.
    if (hasLeft(attempt)) throw new Error('Purchase canceled')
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

  async function record(order: OpenOrder, attempt: Attempt, paymentFields: Params): Promise<Receipt> {
    const account = await attempt.account?.().catch((reason) => {
      if (order.purchases?.length) attempt.aboutPayment = PAYMENT_STANDS
      throw reason
    })
    // Somebody else has signed in since the tap on "Pay". They must not pay for this order.
    if (order.member !== memberId()) throw new Outdated()
    const { url, data } = orderRequest(order)
    loader.show(
      !order.store ? wordings[order.kind].saving : order.store === 'Web' ? 'Purchasing…' : 'Saving…',
    )
    // Only what the member has right before the order can show later whether the game has recorded it.
    if (!order.sent) Object.assign(order, currentHoldings())
    const isStored = book.write({ ...order, sent: Date.now() })
    // Without the order's number, the next try could charge the member again.
    if (!isStored && needsNumber(order) && !isKnownByPurchases(order)) {
      book.close(order)
      throw new Error(NO_ROOM)
    }
    attempt.isSent = true
    // If the reply gets lost, only the same order may use this number again.
    numbers.forget(order.kind)
    try {
      const reply = await exchange({
        action: 'POST',
        url,
        data: { ...data, ...attempt.details, ...account, ...paymentFields },
      })
      takeRecords(order, reply)
      // Neither a sale nor an error: the game may have recorded the order, so this is no refusal.
      if (!reply.sale) throw new ServiceError(NO_ANSWER, reply, 0)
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
      const isInOrder = ({ transaction }: Purchase) =>
        order.purchases?.some((one) => one.transaction === transaction)
      if (payment.getPending().some(isInOrder)) attempt.aboutPayment = PAYMENT_STANDS
      throw reason
    }
  }

  function takeRecords(order: OpenOrder, { member, team }: Reply): void {
    if (isRecord(member)) login.updateMember(member, order.kind === 'team' && !order.member)
    if (isRecord(team) && team.id) login.updateTeam(team as { id: string })
  }

  // ------------------------------------------------------------- after the game has recorded the order

  async function deliver(order: OpenOrder, receipt: Receipt, attempt: Attempt): Promise<Outcome> {
    book.markRecorded((order.purchases ?? []).filter((one) => contains(receipt.sale, one)))
    book.close(order)
    if (receipt.error) return reportRefusedPart(order, receipt, attempt)
    try {
      const sale = (await attempt.deliver?.(receipt, order)) ?? receipt.sale
      trackSale(order, sale)
      return { done: true, sale }
    } catch (reason) {
      trackSale(order, receipt.sale)
      // The payment is recorded, but the lineup isn't saved. With the same number, the next try costs nothing. If the
      // reply got lost, the lineup may be saved all the same. Then the next order needs a number of its own.
      const isLost = isUnreachable(reason)
      if (!isLost) numbers.keep(order, true)
      showProblem(attempt, reason)
      return { done: false, sale: receipt.sale }
    }
  }

  /**
   * The game has recorded the payment, but has refused a part of the order, usually the name of a new team. Tells the
   * member.
   */
  function reportRefusedPart(order: OpenOrder, receipt: Receipt, attempt: Attempt): Outcome {
    const isPaid = order.lacksOnlyName || !isFree(order) || usesPass(order)
    const isPaidTeam = isPaid && order.kind === 'team'
    // Keep a free team, too: with the same package, the next try must have the same number.
    if (order.kind === 'team')
      book.write({
        ...order,
        member: memberId(),
        sent: Date.now(),
        lacksOnlyName: isPaid,
        isNameRefused: true,
      })
    else numbers.keep(order, true)
    if (!isPaidTeam) trackSale(order, receipt.sale)
    if (isPaid) attempt.aboutPayment = isPaidTeam ? PAYMENT_STANDS : acceptedAfterAll()
    showProblem(attempt, new ServiceError('', receipt))
    return { done: false, refused: true, sale: receipt.sale }
  }

  function confirmElsewhere({ kind }: Attempt, sale?: Sale): void {
    const number = sale?.confirmation ? ` Confirmation #${saleNumber(sale.confirmation)}` : ''
    $flash.keep('success', wordings[kind].done + number)
  }

  let tracked: Sale['id'] | undefined

  function trackSale(order: OpenOrder, sale: Sale): void {
    if (!mustReportSale(order) || sale.id === tracked) return
    tracked = sale.id
    useAnalyticsService().trackSale(sale)
  }

  function showProblem({ kind, isSent, aboutPayment }: Attempt, reason: unknown): void {
    log.warn('Not accepted:', reason)
    if (reason instanceof Outdated) return
    const given = reason instanceof ServiceError ? reason.reply.error || reason : reason
    const problem = given instanceof Error && !given.message ? wordings[kind].refused : given
    const isGood = reason instanceof TermsChanged && reason.isGood
    // If only one answer was missing, the next one comes at once. The member must still read that their tap didn't work.
    const isOffline = !useSettingsService().online && !isSent && !aboutPayment
    $flash[isOffline ? 'untilOnline' : isGood ? 'info' : 'error']([problem, aboutPayment].flat())
  }

  return { busy: computed(() => book.busy), pay }
})
