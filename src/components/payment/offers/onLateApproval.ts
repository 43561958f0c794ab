import { watch } from 'vue'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'

/**
 * Tells which product (SKU) a store has sold while no order was running: somebody has approved the purchase late. What
 * stays chosen then would be bought a second time.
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
