import { counted } from '@/app/clock/calendar'
import type { Team } from '@/components/login/memberRecord'
import { totals, tradesFor, type Totals } from '@/components/payment/money'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Choice, Offer } from '@/components/payment/types'

/**
 * Returns what the member has to pay on this device. Things that they have already paid for in the phone's store cost
 * nothing more.
 */
export function amountDue(
  { package: pack, addons = [], trades, ...more }: Choice,
  team?: Team['id'],
): Totals {
  const { getAvailable, findPurchase } = usePaymentService()
  const due = (offer?: Offer) => (offer && !findPurchase(offer.sku, team) ? offer : undefined)
  const choice = { ...more, package: due(pack), addons: addons.filter(due), trades: due(trades) }
  return totals(choice, getAvailable()[0])
}

/** Describes trades for sale, for example "10 trades for $25", or only "10 trades" if they are already paid for. */
export function tradesTitle(trades: Offer, quantity?: number): string {
  const paid = usePaymentService().findPurchase(trades.sku)
  return paid ? counted(trades.count! * paid.quantity, 'trade') : tradesFor(trades, quantity)
}

/** The note below an offer that is already paid for. `tapBuys` is true on screens without a cart. */
export const paidNote = (tapBuys: boolean): string => `Already Purchased.${tapBuys ? ' Tap to Use.' : ''}`
