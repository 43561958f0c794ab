import { isActive, isBasic, refreshesAfterScoring, seesLiveScores } from '@/components/login/access'
import type { Purchase } from '@/components/payment/types'

/** Decides on text and picture of an upgrade offer. */
export type OfferKind = 'live' | 'premium' | 'seasonpass' | 'benchsafe'

interface Customer {
  team: { code?: string; protected?: boolean }
  /** The member holds a Season Pass. */
  hasPass: boolean
  hasLive: boolean
  /** The store sells Benchsafe, and this screen can offer it. */
  sellsBenchsafe: boolean
}

export function offerFor({ team, hasPass, hasLive, sellsBenchsafe }: Customer): OfferKind {
  if (hasPass && (isBasic(team) || team.code === 'A' || team.code === 'D')) return 'seasonpass'
  if (sellsBenchsafe && seesLiveScores(team) && !team.protected) return 'benchsafe'
  return hasLive ? 'live' : 'premium'
}

/** Whether this team can use a purchase that isn't applied to any team yet. */
export function canApply({ id, name }: Purchase, team: Customer['team']): boolean {
  if (id.startsWith('R')) return /\bupgrade\b/i.test(name) && (!isActive(team) || refreshesAfterScoring(team))
  return id.startsWith('A') && name === 'Benchsafe' && seesLiveScores(team) && !team.protected
}

/** Returns 1 to 9. Pictures 7 to 9 are for Benchsafe. */
export const pictureFor = (kind: OfferKind, variant: number): number =>
  kind === 'benchsafe' ? 7 + ((variant - 1) % 3) : variant
