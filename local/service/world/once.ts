import type { World } from '../types'

/**
 * Runs `act` once for each transaction number. A repeat after a lost reply returns the first outcome and changes
 * nothing, whatever else it contains. If `act` refuses, its number can be used again. `scope` names the address and
 * the member ("upgrade|5001"), so that nobody gets somebody else's data by using their number. Store only facts in
 * the outcome, and build the reply's records from the world. Otherwise a late repeat would bring back old balances.
 */
export function once<T extends object>(world: World, scope: string, number: string | null, act: () => T): T {
  if (!number) return act()
  const key = `${scope}|${number}`
  const earlier = world.transactions.get(key)
  if (earlier) return earlier as T
  const outcome = act()
  world.transactions.set(key, outcome)
  return outcome
}
