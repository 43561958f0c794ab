import { watch } from 'vue'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService, type Purchase } from '@/components/payment/stores/PaymentService'

/**
 * Calls `unselect` when the member has got a product while no order was running: a phone's store has approved it late, or
 * the game has recorded what was left from a canceled order. If the product stayed selected, the member would buy it
 * twice.
 */
export function onLateApproval(unselect: (sku: string) => void): void {
  const book = useOrderBook()
  watch(
    () => usePaymentService().getPending(),
    (now, before) => {
      if (book.busy) return
      const isIn = (list: Purchase[], { transaction }: Purchase) =>
        list.some((one) => one.transaction === transaction)
      for (const one of now) if (!isIn(before, one)) unselect(one.id)
      for (const one of before) if (!isIn(now, one)) unselect(one.id)
    },
  )
}
