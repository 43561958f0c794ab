import { sameId } from '@/app/readers'
import type { Player } from './playerRecord'

let carried: Player | undefined

/** Remembers the golfer whose row was tapped, so that their page can show at once what the row knew. */
export const carryGolfer = (golfer: Player | undefined): void => void (carried = golfer)

export const carriedGolfer = (id: unknown): Player | undefined =>
  sameId(carried?.id, id) ? carried : undefined
