import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { acceptedAfterAll, findOutcome, type OrderOutcome } from './findOutcome'
import { countsSale, isFree } from './openOrder'
import { memberId, useOrderBook } from './OrderBook'

const notSent: OrderOutcome = { isRecorded: false }

/** Finds out what became of the orders of an earlier run, whose screens are gone, and tells the member. */
export async function settleAbandonedOrders(): Promise<void> {
  const book = useOrderBook()
  const email = useLoginService().getMember()?.email?.toLowerCase()
  for (const order of book.abandonedOrders()) {
    // A visitor's order stays open until the visitor signs in or signs up again.
    if (!order.member && order.email !== email) continue
    const { isRecorded, isPaid, receipt } = order.sent ? await findOutcome(order) : notSent
    // The member's record on the device is older than the order and would offer the same things again.
    if (isRecorded) await useLoginService().reload()
    // The member may have started the next order in the meantime.
    if (book.busy || !book.abandonedOrders().includes(order)) continue
    // A store's charge tells that a new team is paid for. For a card, only the next sign-up can find that out.
    if (!isPaid && !isRecorded && order.sent && order.kind === 'team' && order.store === 'Web') {
      book.keepForNextTry(order)
      continue
    }
    book.close(order)
    if (isPaid) {
      book.write({ ...order, member: memberId(), paid: true })
      $flash.info('Your new team is paid for. It only needs another name.')
    }
    if (receipt && countsSale(order)) useAnalyticsService().trackSale(receipt.sale)
    if (isRecorded && !isFree(order)) $flash.info(acceptedAfterAll())
  }
}
