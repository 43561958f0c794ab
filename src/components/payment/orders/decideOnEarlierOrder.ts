import { isRecord } from '@/app/readers'
import type { Receipt } from '@/components/payment/types'
import type { OrderOutcome } from './findOutcome'
import { canShareNumber, isFree, isSameOrder, usesPass, type OpenOrder } from './openOrder'

/** What the app does about an earlier order whose reply was lost, before the member pays for a new one. */
type Decision =
  /** The game has already recorded the same order. The member gets its receipt and pays nothing. */
  | 'return receipt'
  /** The game has recorded a different order. The member must learn about it before they pay for more. */
  | 'stop'
  /** The earlier order may still reach the game. If the member paid now, they would be charged for both. */
  | 'wait'
  /**
   * The game hasn't recorded the earlier order. The new one takes over its number and everything that is already paid
   * for.
   */
  | 'reuse number'
  | 'discard'
  | 'leave'

/**
 * True if the app must ask the game whether it has recorded the earlier order. Sending the same order again is enough
 * if it needs no card: the game then answers with its first reply. With a card, the member would have to enter it
 * again for something that is already paid.
 */
export const needsOutcome = (earlier: OpenOrder, order: OpenOrder): boolean =>
  !!earlier.sent &&
  !earlier.paid &&
  !earlier.isNameRefused &&
  (!isSameOrder(earlier, order) || earlier.store === 'Web')

export function decideOnEarlierOrder(
  earlier: OpenOrder,
  order: OpenOrder,
  { isRecorded, receipt, mayArrive }: OrderOutcome,
): Decision {
  const isRepeat = isSameOrder(earlier, order)
  if (isRecorded) {
    // The member has paid for a new team, and only its name was missing. They must not pay again, even if they have
    // chosen another package since.
    const isNewTeam = earlier.kind === 'team' && order.kind === 'team'
    const lackedName = receipt && isNewTeam && (!!receipt.error || isNamedNow(receipt, earlier, order))
    if (receipt && (isRepeat || lackedName)) return 'return receipt'
    return isFree(order) && order.kind !== 'team' ? 'discard' : 'stop'
  }
  if (mayArrive) return 'wait'
  if (earlier.kind !== order.kind) {
    // A slow request may still reach the game. Keep the earlier order: if the member repeats it, its number prevents
    // a second charge.
    const mayCharge = earlier.sent && earlier.store === 'Web'
    return earlier.paid || mayCharge ? 'leave' : 'discard'
  }
  // The app can't find out whether the game has recorded a free lineup, or a free team whose name it has refused. If
  // it has, a new order with the same number would only get the old sale back. That is right after a season pass: it
  // is used up, so the member must get that team.
  const mayHaveSale = earlier.sent && !earlier.paid && !isRepeat && isFree(earlier) && !usesPass(earlier)
  const canShare = earlier.kind !== 'team' && canShareNumber(earlier, order)
  return mayHaveSale && !canShare ? 'leave' : 'reuse number'
}

/** True if the game has just given the team the name of the new order. It had refused the name of the earlier one. */
const isNamedNow = ({ team }: Receipt, earlier: OpenOrder, { teamname }: OpenOrder): boolean =>
  !!earlier.teamname && earlier.teamname !== teamname && isRecord(team) && team.name === teamname
