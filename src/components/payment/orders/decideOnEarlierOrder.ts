import { isRecord } from '@/app/readers'
import type { Receipt } from '@/components/payment/types'
import type { OrderOutcome } from './findOutcome'
import {
  isCostly,
  isFree,
  isKnownByPurchases,
  isSameOrder,
  isUpgrade,
  mayLackName,
  usesPass,
  type OpenOrder,
} from './openOrder'

/** What the app does about an earlier order whose reply was lost, before the member pays for a new one. */
type Decision =
  /** The game has already recorded the same order. The member gets its receipt and pays nothing. */
  | 'return receipt'
  /** The game has recorded a different order. The member must learn about it before they pay for more. */
  | 'stop'
  /** The game may still record the earlier order. If the member paid now, they would be charged for both. */
  | 'wait'
  /**
   * The new order is the earlier one again. It takes over the number, so that the game records only one of them, and
   * everything that is already paid for.
   */
  | 'reuse number'
  /** The earlier order has no effect any more. The new one gets a number of its own. */
  | 'discard'
  /** The earlier order stays open with its number, beside the new one. */
  | 'leave'

/**
 * True if the app must ask the game whether it has recorded the earlier order. If a phone's store has sold the same
 * things for it, sending it again is enough: the game recognizes the purchases.
 */
export const needsOutcome = (earlier: OpenOrder, order: OpenOrder): boolean =>
  !earlier.lacksOnlyName &&
  !earlier.isNameRefused &&
  !(isSameOrder(earlier, order) && isKnownByPurchases(earlier))

export function decideOnEarlierOrder(
  earlier: OpenOrder,
  order: OpenOrder,
  { isRecorded, receipt, mayArrive }: OrderOutcome,
): Decision {
  const isRepeat = isSameOrder(earlier, order)
  const isSameKind = earlier.kind === order.kind
  if (isRecorded) {
    // The member has paid for a new team, and only its name was missing. They must not pay again, even if they have
    // chosen another package since.
    const isNewTeam = earlier.kind === 'team' && order.kind === 'team'
    const lackedName = receipt && isNewTeam && (!!receipt.error || isNamedNow(receipt, earlier, order))
    if (receipt && (isRepeat || lackedName)) return 'return receipt'
    // The game repeats its first reply.
    if (isRepeat && earlier.store !== 'Web') return 'reuse number'
    return isFree(order) && order.kind !== 'team' ? 'discard' : 'stop'
  }
  if (isRepeat || (isSameKind && earlier.lacksOnlyName)) return 'reuse number'
  // The phone's store has charged already. If the member orders something else, the purchases pay for that.
  const mayCharge = mayArrive && !isKnownByPurchases(earlier) && (isCostly(earlier) || isUpgrade(earlier))
  const isInstead = isSameKind || (sellsTrades(earlier) && sellsTrades(order))
  if (mayCharge && isInstead && (!isFree(order) || order.kind === 'team')) return 'wait'
  // The game may have refused the name of a team with a season pass. Then the pass is used up, so the member must get
  // that team. If they want to pay now, the app has already asked the game.
  if (isSameKind && usesPass(earlier) && !order.store) return 'reuse number'
  return mayCharge || (!isSameKind && (mayArrive || earlier.lacksOnlyName || mayLackName(earlier)))
    ? 'leave'
    : 'discard'
}

const sellsTrades = ({ kind }: OpenOrder): boolean => kind === 'trades' || kind === 'packs'

/** True if the game has just given the team the name of the new order. It had refused the name of the earlier one. */
const isNamedNow = ({ team }: Receipt, earlier: OpenOrder, { teamname }: OpenOrder): boolean =>
  !!earlier.teamname && earlier.teamname !== teamname && isRecord(team) && team.name === teamname
