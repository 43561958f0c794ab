import { useTradeChoice } from './useTradeChoice'
import { useTradeGuard } from './useTradeGuard'

/**
 * The controller of the screens on which the member picks a golfer for a place in the lineup: the list and the
 * golfers' pages.
 */
export function AvailablePlayersCtrl() {
  useTradeGuard()
  return { choice: useTradeChoice() }
}
