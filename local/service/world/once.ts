import type { World } from '../types'

/**
 * Runs `act` once for each transaction number: a repeat after a lost reply gets the first outcome
 * and changes nothing, whatever else it says. A refused act keeps nothing, so its number stays usable.
 *
 * `scope` names the address and whose request it is ("upgrade|5001"): a number that somebody else
 * has used must not hand out his data. Keep facts in the outcome and build the records of the reply
 * from the world, or a late repeat would bring back balances of the past.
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
