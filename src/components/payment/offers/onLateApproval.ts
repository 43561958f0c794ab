import { watch } from 'vue'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'

/**
 * Calls `approved` when a phone's store has approved a purchase late, while no order was running. Screens must then
 * unselect the product, or the member would buy it twice.
 */
export function onLateApproval(approved: (sku: string) => void): void {
  const book = useOrderBook()
  watch(
    () => usePaymentService().getPending(),
    (now, before) => {
      if (book.busy) return
      const known = new Set(before.map(({ transaction }) => transaction))
      for (const { id, transaction } of now) if (!known.has(transaction)) approved(id)
    },
  )
}
