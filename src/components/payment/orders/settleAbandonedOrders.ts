import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { acceptedAfterAll, findOutcome } from './findOutcome'
import { mustReportSale, isFree, isUpgrade, mayLackName } from './openOrder'
import { memberId, useOrderBook } from './OrderBook'

/**
 * Asks the game about unfinished orders for which no screen is waiting, and tells the member which were recorded.
 * Returns true if the game may still record one of them: ask again later.
 */
export async function settleAbandonedOrders(): Promise<boolean> {
  const book = useOrderBook()
  const email = useLoginService().getMember()?.email?.toLowerCase()
  let isUncertain = false
  for (const order of book.abandonedOrders()) {
    // A visitor's order has to wait until that person signs in or signs up again.
    if (!order.member && order.email !== email) continue
    const { isRecorded, lacksOnlyName, receipt, mayArrive } = await findOutcome(order)
    // The member's record in the app is older than the order. Load it again, or the app would offer the same things
    // again.
    if (isRecorded) await useLoginService().reload()
    // The member may have started a new order meanwhile, which now deals with the earlier one.
    if (book.busy || !book.isAbandoned(order)) continue
    if (mayArrive) {
      isUncertain = true
      continue
    }
    if (!lacksOnlyName && !isRecorded && mayLackName(order)) {
      book.keepForNextTry(order)
      continue
    }
    book.close(order)
    if (lacksOnlyName) {
      book.write({ ...order, member: memberId(), lacksOnlyName, isNameRefused: true })
      $flash.keep('info', 'Your new team is paid for. It only needs another name.')
    }
    if (receipt && mustReportSale(order)) useAnalyticsService().trackSale(receipt.sale)
    if (isRecorded && (!isFree(order) || isUpgrade(order)))
      $flash.keep('info', acceptedAfterAll(true, receipt?.sale))
  }
  return isUncertain
}
