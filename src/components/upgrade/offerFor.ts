import { isActive, refreshesAfterScoring, seesLiveScores } from '@/components/login/access'
import type { Purchase } from '@/components/payment/types'

/** What the app offers to a team. Text and picture of the offer depend on it. */
export type OfferKind = 'live' | 'premium' | 'seasonpass' | 'benchsafe'

interface Customer {
  team: { code?: string; protected?: boolean }
  /** True if the member has a season pass. */
  hasPass: boolean
  hasLive: boolean
  /** True if the phone's store sells Benchsafe and the current screen may offer it. */
  sellsBenchsafe: boolean
}

export function offerFor({ team, hasPass, hasLive, sellsBenchsafe }: Customer): OfferKind {
  if (hasPass && !seesLiveScores(team)) return 'seasonpass'
  if (sellsBenchsafe && seesLiveScores(team) && !team.protected) return 'benchsafe'
  return hasLive ? 'live' : 'premium'
}

/** True if this team can use a purchase that hasn't been given to any team yet. */
export function canApply({ id, name }: Purchase, team: Customer['team']): boolean {
  if (id.startsWith('R')) return /\bupgrade\b/i.test(name) && (!isActive(team) || refreshesAfterScoring(team))
  return id.startsWith('A') && name === 'Benchsafe' && seesLiveScores(team) && !team.protected
}

/** Returns the number of the offer's picture, 1 to 9. Pictures 7 to 9 are for Benchsafe. */
export const pictureFor = (kind: OfferKind, variant: number): number =>
  kind === 'benchsafe' ? 7 + ((variant - 1) % 3) : variant
