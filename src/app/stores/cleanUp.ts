import { DAY, MINUTE } from '@/app/clock/calendar'
import type { Store } from './Store'

interface Choice {
  isExpired(key: string): boolean
  /** Returns true for entries that must never be removed. */
  spares(key: string): boolean
  /** How many characters to free. If removing unused entries isn't enough, others are removed, too. */
  room?: number
}

/**
 * Removes entries that were not used for 30 days, and returns the number of freed characters. Unless they must make room,
 * entries from the last ten minutes of use stay: members who return after the winter still find their last screens.
 */
export function cleanUp(store: Store, { isExpired, spares, room = 0 }: Choice): number {
  const entries = store
    .keys()
    .filter((key) => !spares(key))
    .map((key) => ({ key, accessed: -Infinity, ...store.facts(key) }))
  const newest = Math.max(...entries.map((entry) => entry.accessed))
  const unusedSince = Math.min(Date.now() - 30 * DAY, newest - 10 * MINUTE)

  let freed = 0
  function remove(key: string) {
    freed += store.size(key)
    store.remove(key)
  }

  const used = entries.filter((entry) => {
    const keeps = entry.accessed > unusedSince
    if (!keeps) remove(entry.key)
    return keeps
  })
  // If that isn't enough, remove fresh entries first. They can be requested again, while the expired ones are there for
  // times without a connection.
  const isFresh = ({ key, expires }: (typeof used)[number]) => expires !== undefined && !isExpired(key)
  const fresh = used.filter(isFresh).sort((a, b) => a.expires! - b.expires! || a.accessed - b.accessed)
  const others = used.filter((entry) => !isFresh(entry)).sort((a, b) => a.accessed - b.accessed)
  for (const { key } of [...fresh, ...others]) {
    if (freed >= room) break
    remove(key)
  }
  return freed
}
