import { sameId } from '@/app/readers'
import type { Player } from './playerRecord'

let carried: Player | undefined

/** The golfer whose row was tapped: his page opens with what the row knew of him. */
export const carryGolfer = (golfer: Player | undefined): void => void (carried = golfer)

export const carriedGolfer = (id: unknown): Player | undefined =>
  sameId(carried?.id, id) ? carried : undefined
