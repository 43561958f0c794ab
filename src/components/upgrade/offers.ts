import { isBasic, seesLiveScores } from '@/components/login/access'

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

/** One of nine pictures: the last three belong to Benchsafe. */
export const pictureFor = (kind: OfferKind, variant: number): number =>
  kind === 'benchsafe' ? 7 + ((variant - 1) % 3) : variant
