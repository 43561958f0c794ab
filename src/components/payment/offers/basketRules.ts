import { counted } from '@/app/clock/calendar'
import { grouped } from '@/app/numbers'
import { isBasic, isRestrictedByState } from '@/components/login/access'
import type { Offer } from '@/components/payment/types'

/** What decides which packages a member can have. */
export interface Buyer {
  isMember: boolean
  fantasybucks: number
  /** The device has a way to pay money. */
  canPay: boolean
  /** The account of an app store's reviewer, who is offered nothing for money. */
  isReviewer: boolean
  /** The package isn't sold where the member lives. */
  isBlocked(offer: Offer): boolean
  /** How many Basic teams the member has, and how many are allowed; 0 for no limit. */
  basic?: { teams: number; limit: number }
}

/** Leaves out packages that this member can never have. */
export function isHidden(offer: Offer, buyer: Buyer): boolean {
  const isPaid = offer.price > 0
  if (offer.fantasybucks > 0 && !buyer.isMember) return true
  if (isPaid && (!buyer.canPay || buyer.isReviewer)) return true
  return (isPaid || isRestrictedByState(offer)) && buyer.isBlocked(offer)
}

/** Why the member can't choose a shown package; empty if they can. */
export function obstacle(offer: Offer, { fantasybucks, basic }: Buyer): string {
  if (offer.fantasybucks > fantasybucks) {
    return `(Not enough Fantasy Bucks${fantasybucks > 0 ? ` - ${grouped(fantasybucks)}` : ''})`
  }
  if (!basic?.limit || basic.teams < basic.limit || !isBasic(offer)) return ''
  return `(Only ${counted(basic.limit, 'team')} allowed)`
}
