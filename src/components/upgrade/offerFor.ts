import { isActive, isBasic, refreshesAfterScoring, seesLiveScores } from '@/components/login/access'
import type { Purchase } from '@/components/payment/types'

/** What an upgrade offer speaks of. */
export type OfferKind = 'live' | 'premium' | 'seasonpass' | 'benchsafe'

interface Customer {
  team: { code?: string; protected?: boolean }
  /** The member holds a Season Pass. */
  hasPass: boolean
  hasLive: boolean
  /** The store sells Benchsafe, and this screen speaks of it. */
  sellsBenchsafe: boolean
}

export function offerFor({ team, hasPass, hasLive, sellsBenchsafe }: Customer): OfferKind {
  if (hasPass && (isBasic(team) || team.code === 'A' || team.code === 'D')) return 'seasonpass'
  if (sellsBenchsafe && seesLiveScores(team) && !team.protected) return 'benchsafe'
  return hasLive ? 'live' : 'premium'
}

/** May the team have what was paid for in a store, and given to none yet? */
export function fits({ id, name }: Purchase, team: Customer['team']): boolean {
  if (id.startsWith('R')) return /\bupgrade\b/i.test(name) && (!isActive(team) || refreshesAfterScoring(team))
  return id.startsWith('A') && name === 'Benchsafe' && seesLiveScores(team) && !team.protected
}

/** One of nine pictures: the last three belong to Benchsafe. */
export const pictureFor = (kind: OfferKind, variant: number): number =>
  kind === 'benchsafe' ? 7 + ((variant - 1) % 3) : variant
