import { sameId } from '@/app/readers'
import type { Player } from './playerRecord'

let carried: Player | undefined

/** Remembers the tapped golfer. Their page can then show the name and photo at once, while it loads the rest. */
export const carryGolfer = (golfer: Player | undefined): void => void (carried = golfer)

export const carriedGolfer = (id: unknown): Player | undefined =>
  sameId(carried?.id, id) ? carried : undefined
