import { counted } from '@/app/clock/calendar'
import { grouped } from '@/app/numbers'
import { money, quantityOf } from '@/components/payment/money'
import type { Choice } from '@/components/payment/types'

export interface Situation {
  /** Trades that wait to be saved. */
  pending: number
  /** Every trade is free now. */
  isFree: boolean
  /** Prepaid ones, with those that a store has sold and the game hasn't recorded. */
  prepaid: number
  /** The team's code lets it use certificates: the row shows. */
  usesCertificates: boolean
  certificates: number
}

/** The way to pay that is chosen when the member comes: the one that costs nothing. */
export function usualMeans(situation: Situation): Choice['means'] {
  const { pending, isFree, prepaid, usesCertificates, certificates } = situation
  if (isFree) return 'free'
  if (prepaid >= pending) return 'prepaid'
  return usesCertificates && certificates > 0 ? 'tradecert' : undefined
}

/** "3 trades for $8.97", "10 trades for 3,200 FB$" */
export function purchaseTitle(choice: Choice): string {
  const { trades } = choice
  if (!trades) return 'Add trades'
  const quantity = quantityOf(choice, trades)
  const price = trades.fantasybucks
    ? `${grouped(trades.fantasybucks)} FB$`
    : money(trades.price * quantity, trades.currency)
  return `${counted((trades.count ?? 1) * quantity, 'trade')} for ${price}`
}
