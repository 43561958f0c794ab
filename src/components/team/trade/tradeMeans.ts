import { tradesFor } from '@/components/payment/money'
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
export const purchaseTitle = ({ trades, quantity }: Choice): string =>
  trades ? tradesFor(trades, quantity) : 'Add trades'
