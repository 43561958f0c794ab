import type { Params } from '@/app/HttpService'
import type { Order, Purchase } from '@/components/payment/types'

/** An order as it is written down: all that it takes to ask later what became of it, and no card. */
export interface OpenOrder extends Order {
  /** It went out, and no answer came. */
  sent?: boolean
  /** Recorded, though the new team wasn't: the next try with the same number costs nothing. */
  paid?: boolean
  /** What the member had when it went out: Fantasy Bucks and teams tell whether it arrived. */
  balance?: number
  teams?: string[]
  /** What the store has sold for it. */
  purchases?: Purchase[]
}

/** Whose account a new team belongs to. */
export const emailOf = (details?: Params): string | undefined =>
  details?.email ? String(details.email).toLowerCase() : undefined

/** The member wants the very same once more. */
export const isRepeat = (former: OpenOrder, order: OpenOrder): boolean => essence(former) === essence(order)

const essence = ({ kind, email, team, store, fields }: OpenOrder) =>
  JSON.stringify([kind, email, team, store, fields])

/** Takes money or Fantasy Bucks. */
export const costs = ({ store, fantasybucks }: OpenOrder): boolean => !!store || fantasybucks > 0

/**
 * A repeat would charge, or create a team, twice. A store's charge is known by its own number, a lineup by its
 * golfers.
 */
export const needsNumber = ({ kind, store, fantasybucks }: OpenOrder): boolean =>
  store === 'Web' || fantasybucks > 0 || kind === 'team'
