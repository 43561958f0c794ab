import { counted } from '@/app/clock/calendar'
import { grouped } from '@/app/numbers'
import { isBasic, isRestrictedByState } from '@/components/login/access'
import type { Offer } from '@/components/payment/types'

/** Who chooses, and with what. */
export interface Buyer {
  isMember: boolean
  fantasybucks: number
  /** There is a way to pay money. */
  canPay: boolean
  /** An app store looks the app over: it buys nothing. */
  isReviewer: boolean
  /** Lives where this package isn't sold. */
  isBlocked(offer: Offer): boolean
  /** Basic teams, and how many there may be; 0 for any number. */
  basic?: { teams: number; limit: number }
}

/** Is this package there for somebody else only? */
export function isHidden(offer: Offer, buyer: Buyer): boolean {
  const isPaid = offer.price > 0
  if (offer.fantasybucks > 0 && !buyer.isMember) return true
  if (isPaid && (!buyer.canPay || buyer.isReviewer)) return true
  return (isPaid || isRestrictedByState(offer)) && buyer.isBlocked(offer)
}

/** Why a package that shows can't be had now; empty when it can. */
export function obstacle(offer: Offer, { fantasybucks, basic }: Buyer): string {
  if (offer.fantasybucks > fantasybucks) {
    return `(Not enough Fantasy Bucks${fantasybucks > 0 ? ` - ${grouped(fantasybucks)}` : ''})`
  }
  if (!basic?.limit || basic.teams < basic.limit || !isBasic(offer)) return ''
  return `(Only ${counted(basic.limit, 'team')} allowed)`
}
