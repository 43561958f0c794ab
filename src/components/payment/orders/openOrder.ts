import type { Params } from '@/app/HttpService'
import type { Order, Purchase } from '@/components/payment/types'

/** An order as it is kept on the device: enough to find out later whether the game has recorded it. No card data. */
export interface OpenOrder extends Order {
  /** When the request went out, in ms. Only while no reply has arrived. */
  sent?: number
  /** The game recorded the payment but refused the new team: the next try under the same number costs nothing. */
  paid?: boolean
  /** A visitor's recorded order: somebody tried again with another e-mail address and knows of it. */
  toldOthers?: boolean
  /** The member's Fantasy Bucks and teams before the order. A change shows that the game has recorded it. */
  balance?: number
  teams?: string[]
  /** What the store has sold for this order. */
  purchases?: Purchase[]
}

/** The e-mail address of the account that a new team belongs to. */
export const emailOf = (details?: Params): string | undefined =>
  details?.email ? String(details.email).toLowerCase() : undefined

/** The same buyer orders the same things again, paid in the same way. */
export const isSameOrder = (a: OpenOrder, b: OpenOrder): boolean => contentOf(a) === contentOf(b)

const contentOf = ({ kind, email, team, store, fields }: OpenOrder) =>
  JSON.stringify([kind, email, team, store, fields])

/** Takes neither money nor Fantasy Bucks. */
export const isFree = ({ store, fantasybucks }: OpenOrder): boolean => !store && !(fantasybucks > 0)

/** The game's web site counts sales of new teams by itself, except those that a store has sold. */
export const countsSale = ({ kind, purchases }: OpenOrder): boolean => kind !== 'team' || !!purchases?.length

/**
 * Without a transaction number a second request would charge twice or create a second team. The others are safe
 * without one: the game knows a store's charge by the store's own number, and saving a lineup twice changes nothing.
 */
export const needsNumber = ({ kind, store, fantasybucks }: OpenOrder): boolean =>
  store === 'Web' || fantasybucks > 0 || kind === 'team'

/**
 * The game gives the same number the same sale. So an order may go out under the number of an earlier sale only if it
 * is for the same team and buys nothing new, such as a lineup that was refused after its payment.
 */
export const canShareNumber = (sale: { team?: string }, order: OpenOrder): boolean =>
  sale.team === order.team && isFree(order)
