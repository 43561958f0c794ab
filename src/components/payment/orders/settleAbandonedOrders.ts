import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { acceptedAfterAll, findOutcome, type OrderOutcome } from './findOutcome'
import { mustReportSale, isFree, usesPass } from './openOrder'
import { memberId, useOrderBook } from './OrderBook'

const notSent: OrderOutcome = { isRecorded: false }

/** Asks the game about unfinished orders from before the last restart, and tells the member which were recorded. */
export async function settleAbandonedOrders(): Promise<void> {
  const book = useOrderBook()
  const email = useLoginService().getMember()?.email?.toLowerCase()
  for (const order of book.abandonedOrders()) {
    // A visitor's order has to wait until that person signs in or signs up again.
    if (!order.member && order.email !== email) continue
    const { isRecorded, isPaid, receipt } = order.sent ? await findOutcome(order) : notSent
    // The member's record in the app is older than the order. Load it again, or the app would offer the same things
    // again.
    if (isRecorded) await useLoginService().reload()
    // The member may have started a new order meanwhile, which now deals with the earlier one.
    if (book.busy || !book.abandonedOrders().includes(order)) continue
    // This order may have paid for a team whose name was refused. Only the next sign-up can find that out, so keep
    // the order.
    const mayBePaid = order.sent && order.kind === 'team' && (order.store === 'Web' || usesPass(order))
    if (!isPaid && !isRecorded && mayBePaid) {
      book.keepForNextTry(order)
      continue
    }
    book.close(order)
    if (isPaid) {
      book.write({ ...order, member: memberId(), paid: true })
      $flash.keep('info', 'Your new team is paid for. It only needs another name.')
    }
    if (receipt && mustReportSale(order)) useAnalyticsService().trackSale(receipt.sale)
    if (isRecorded && !isFree(order)) $flash.keep('info', acceptedAfterAll())
  }
}
