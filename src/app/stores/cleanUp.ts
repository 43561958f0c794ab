import { DAY, MINUTE } from '@/app/clock/calendar'
import type { Store } from './Store'

interface Choice {
  isExpired(key: string): boolean
  /** Returns true for entries that must never be removed. */
  spares(key: string): boolean
  /** How many characters to free. If removing unused entries isn't enough, fresh ones are removed, too. */
  room?: number
}

/**
 * Removes entries that were not used for 30 days, and returns their keys. Entries from the last ten minutes of use
 * stay in any case: members who return after the winter still find their last screens.
 */
export function cleanUp(store: Store, { isExpired, spares, room = 0 }: Choice): string[] {
  const entries = store
    .keys()
    .filter((key) => !spares(key))
    .map((key) => ({ key, accessed: -Infinity, ...store.facts(key) }))
  const newest = Math.max(...entries.map((entry) => entry.accessed))
  const unusedSince = Math.min(Date.now() - 30 * DAY, newest - 10 * MINUTE)

  const removed: string[] = []
  let missing = room
  function remove(key: string) {
    missing -= key.length + store.size(key)
    store.remove(key)
    removed.push(key)
  }

  const used = entries.filter((entry) => {
    const keeps = entry.accessed > unusedSince
    if (!keeps) remove(entry.key)
    return keeps
  })
  if (missing <= 0) return removed

  // There is still too little room, so remove fresh entries, which can be requested again. Keep the expired ones,
  // since the member sees them while offline.
  const fresh = used
    .filter((entry) => entry.expires !== undefined && !isExpired(entry.key))
    .sort((a, b) => a.expires! - b.expires! || a.accessed - b.accessed)
  for (const entry of fresh) {
    if (missing <= 0) break
    remove(entry.key)
  }
  return removed
}
