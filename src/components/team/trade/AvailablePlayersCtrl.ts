import { useTradeChoice } from './useTradeChoice'
import { useTradeGuard } from './useTradeGuard'

/** Golfers for a place of the lineup, in the tab of the team or among its pending trades; and a golfer's page there. */
export function AvailablePlayersCtrl() {
  useTradeGuard()
  return { choice: useTradeChoice() }
}
