import { useTradeChoice } from './useTradeChoice'
import { useTradeGuard } from './useTradeGuard'

/** Serves the list of golfers who can be picked for a place in the lineup, and the golfers' pages behind it. */
export function AvailablePlayersCtrl() {
  useTradeGuard()
  return { choice: useTradeChoice() }
}
