import { createHash } from 'node:crypto'
import type { Wall, World } from '../types'
import { now, text } from './calendar'

const SECOND = 1000
const stamps = new WeakMap<World, Map<string, Wall>>()

/**
 * Returns a time that changes whenever the rows change. The app updates its rows only if this time is new, so
 * different rows must get different times, even within the same second.
 */
export function changedAt(world: World, rows: unknown): string {
  const known = stamps.get(world) ?? new Map<string, Wall>()
  stamps.set(world, known)
  const key = createHash('sha1').update(JSON.stringify(rows)).digest('base64')
  let stamp = known.get(key)
  if (stamp === undefined) {
    const latest = [...known.values()].at(-1) ?? 0
    known.set(key, (stamp = Math.max(now(world), latest + SECOND)))
  }
  return text(stamp)
}
