import { counted } from '@/app/clock/calendar'
import { grouped } from '@/app/numbers'
import { isBasic, isRestrictedByState } from '@/components/login/access'
import type { Offer } from '@/components/payment/types'

/** What decides which packages a person can buy. */
export interface Buyer {
  isMember: boolean
  fantasybucks: number
  /** True if the member can pay with money on this device. */
  canPay: boolean
  /** True for people who review the app for an app store. They see nothing that costs money. */
  isReviewer: boolean
  /** True if this package can't be sold where the member lives. */
  isBlocked(offer: Offer): boolean
  /** How many Basic teams the member has, and how many they may have; 0 means no limit. */
  basic?: { teams: number; limit: number }
}

export const RESTRICTED = 'Access restricted. This package is not available in your state or country.'

/** True if the member can't buy this package because of where they live. */
export const isBarred = (offer: Offer, { isBlocked }: Buyer): boolean =>
  (offer.price > 0 || isRestrictedByState(offer)) && isBlocked(offer)

/** True for packages that this member can never buy. They aren't listed. */
export function isHidden(offer: Offer, buyer: Buyer): boolean {
  const isPaid = offer.price > 0
  if (offer.fantasybucks > 0 && !buyer.isMember) return true
  if (isPaid && (!buyer.canPay || buyer.isReviewer)) return true
  return isBarred(offer, buyer)
}

/** Returns why the member can't choose a listed package, or an empty text if they can. */
export function obstacle(offer: Offer, { fantasybucks, basic }: Buyer): string {
  if (offer.fantasybucks > fantasybucks) {
    return `(Not enough Fantasy Bucks${fantasybucks > 0 ? ` - ${grouped(fantasybucks)}` : ''})`
  }
  if (!basic?.limit || basic.teams < basic.limit || !isBasic(offer)) return ''
  return `(Only ${counted(basic.limit, 'team')} allowed)`
}
