import { toRaw } from 'vue'

/** How points have just changed. The figure on the screen wears it as its class. */
export type Change = 'rose' | 'fell' | 'changed'

/** A record whose points change while it is on the screen. */
export interface Marked {
  /** Set for five seconds after a change. */
  change?: Change
}

export type Changes = Map<Marked, Change>

/** ms */
const DURATION = 5000

/** The latest call that marked a record: earlier ones no longer end its mark. */
const latest = new WeakMap<Marked, object>()

/** Marks records as changed for five seconds, counted anew when a record changes again. */
export function markChanged(changes: Changes): void {
  const call = {}
  for (const [record, change] of changes) {
    record.change = change
    latest.set(toRaw(record), call)
  }
  setTimeout(() => {
    for (const record of changes.keys()) if (latest.get(toRaw(record)) === call) record.change = undefined
  }, DURATION)
}

/** Undefined when the points are the same. No points yet count as 0. */
export const changeOf = (before = 0, now = 0): Change | undefined =>
  now > before ? 'rose' : now < before ? 'fell' : undefined

/** Notes a change of points. Returns false when the points are the same. */
export function noteChange(changes: Changes, record: Marked, before?: number, now?: number): boolean {
  const change = changeOf(before, now)
  if (change) changes.set(record, change)
  return !!change
}
