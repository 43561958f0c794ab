import type { Params } from '@/app/HttpService'
import { list } from '@/app/readers'
import type { Order, Purchase } from '@/components/payment/types'

/**
 * An unfinished order as it is saved on the device. It has enough data to ask the game later whether the order was
 * recorded, but no card data.
 */
export interface OpenOrder extends Order {
  /** When the app sent the order to the game, in ms. Missing before that. Only sent orders are saved. */
  sent?: number
  /**
   * True if the game has recorded the payment for a new team but has refused its name. The next try with the same number
   * costs nothing.
   */
  lacksOnlyName?: boolean
  /** True if the game has recorded the order, and only its reply is missing. */
  isRecorded?: boolean
  /** True if the game has refused `teamname`. So there is no team yet, paid or free. */
  isNameRefused?: boolean
  /**
   * True if the game has recorded a visitor's order, and the app has told this to somebody who tried again with
   * another e-mail address.
   */
  toldOthers?: boolean
  /**
   * The member's Fantasy Bucks before the order, and the ids of their teams. If either has changed, the game has
   * recorded the order.
   */
  balance?: number
  teams?: string[]
  /** The name that the member wants for a new team. */
  teamname?: string
  /** Purchases from the phone's store that pay for this order. */
  purchases?: Purchase[]
}

/** The e-mail address in the form for a new team. Its account gets the team. */
export const emailOf = (details?: Params): string | undefined =>
  details?.email ? String(details.email).toLowerCase() : undefined

/** True if both orders are for the same buyer and the same things, paid in the same way. */
export const isSameOrder = (a: OpenOrder, b: OpenOrder): boolean => contentOf(a) === contentOf(b)

const contentOf = ({ kind, email, team, store, fields }: OpenOrder) =>
  JSON.stringify([kind, email, team, store, fields])

/** True if the order costs neither money nor Fantasy Bucks. */
export const isFree = ({ store, fantasybucks }: OpenOrder): boolean => !store && !(fantasybucks > 0)

/**
 * True if the order upgrades a team. Its offer disappears as soon as the team has the upgrade, so the member can't order
 * it again to learn what became of the first try.
 */
export const isUpgrade = ({ kind, fields }: OpenOrder): boolean =>
  kind === 'upgrade' && (!!fields.package || list(fields.addon).length > 0)

/** True if the order uses the member's season pass, which is good for one team only. It may also buy the pass. */
export const usesPass = ({ fields }: OpenOrder): boolean =>
  fields.package === 'seasonpass' || fields.package === '-100048'

/** True if the order takes anything from the member: money, Fantasy Bucks or their season pass. */
export const isCostly = (order: OpenOrder): boolean => !isFree(order) || usesPass(order)

/**
 * True if this order may have paid for a team whose name the game has refused. Only the next sign-up can find that
 * out.
 */
export const mayLackName = (order: OpenOrder): boolean =>
  order.kind === 'team' && (order.store === 'Web' || usesPass(order))

/**
 * True if the app must report the sale for statistics. The game's web site reports new teams itself, except those
 * paid in a phone's store.
 */
export const mustReportSale = ({ kind, purchases }: OpenOrder): boolean =>
  kind !== 'team' || !!purchases?.length

/**
 * True if the order needs a transaction number. Without it, a repeated request would charge the member twice, create two
 * teams, or be refused because the season pass is already used. Other orders are safe: the game recognizes a store's
 * payment id, and saving the same lineup twice changes nothing.
 */
export const needsNumber = (order: OpenOrder): boolean =>
  order.store === 'Web' ||
  order.fantasybucks > 0 ||
  order.kind === 'team' ||
  (!order.store && isUpgrade(order))

/**
 * True if the game recognizes the order by its purchases from a phone's store, and so never records it twice. It doesn't
 * recognize a package that is free, for example with a promo code.
 */
export const isKnownByPurchases = ({ fields, purchases = [] }: OpenOrder): boolean =>
  purchases.some(({ id }) => !fields.package || id.startsWith('R'))

/**
 * True if the order may use the transaction number of an earlier sale. The game then returns that sale and records no
 * new one, so nothing new may be bought. Example: the order was paid, but the lineup refused.
 */
export const canShareNumber = (sale: { team?: string }, order: OpenOrder): boolean =>
  sale.team === order.team && isFree(order)
