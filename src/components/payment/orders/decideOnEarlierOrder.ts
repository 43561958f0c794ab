import type { OrderOutcome } from './findOutcome'
import { canShareNumber, isFree, isSameOrder, type OpenOrder } from './openOrder'

/** What an unfinished earlier order means for the new one. */
type Decision =
  /** The order is recorded already: the member gets its receipt and pays nothing. */
  | 'return receipt'
  /** Another order was recorded: the member has to know of it before paying for more. */
  | 'stop'
  /** The earlier order may still reach the game and be charged beside the new one. */
  | 'wait'
  /** The game has no sale under the earlier number: the new order takes it, with everything that is paid for. */
  | 'reuse number'
  | 'discard'
  | 'leave'

/**
 * The game answers a repeated number with its first reply, so the same order can simply go out again. Only a card
 * order has to be looked up first, so that members don't enter a card for what is paid. A new team that is known to be
 * paid for always goes out again.
 */
export const needsOutcome = (earlier: OpenOrder, order: OpenOrder): boolean =>
  !!earlier.sent && !earlier.paid && (!isSameOrder(earlier, order) || earlier.store === 'Web')

export function decideOnEarlierOrder(
  earlier: OpenOrder,
  order: OpenOrder,
  { isRecorded, receipt, mayArrive }: OrderOutcome,
): Decision {
  const isRepeat = isSameOrder(earlier, order)
  if (isRecorded) {
    // The new team is paid for, but has no name yet. Whatever was chosen since, the member pays no second time.
    const needsName = !!receipt?.error && earlier.kind === 'team' && order.kind === 'team'
    if (receipt && (isRepeat || needsName)) return 'return receipt'
    return isFree(order) && order.kind !== 'team' ? 'discard' : 'stop'
  }
  if (mayArrive) return 'wait'
  if (earlier.kind !== order.kind) {
    // A slow request may still reach the game. If the member orders the same again, its number prevents a second charge.
    const mayCharge = earlier.sent && earlier.store === 'Web'
    return earlier.paid || mayCharge ? 'leave' : 'discard'
  }
  // Nobody can ask what became of a free lineup order. If it has a sale, its number would bring that sale back.
  const mayHaveSale = earlier.sent && !isRepeat && isFree(earlier) && earlier.kind !== 'team'
  return mayHaveSale && !canShareNumber(earlier, order) ? 'leave' : 'reuse number'
}
