import type { World } from '../types'

/**
 * Runs `act` only once for each transaction number. If the app repeats a request because the reply was lost, it gets
 * the first result, and nothing changes. If `act` refuses the request, the number can be used again. `scope` names
 * the address and the member, such as "upgrade|5001", so that nobody gets another member's data. The result must not
 * contain balances: a late repeat would return old ones.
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
