import { toRaw } from 'vue'

/** Whether points went up or down. Screens use this as the CSS class of the points. */
export type Change = 'rose' | 'fell' | 'changed'

/** A record whose points change while it is on the screen. */
export interface Marked {
  /** Set for five seconds after a change. */
  change?: Change
}

export type Changes = Map<Marked, Change>

/** How long a change is marked, in ms. */
const DURATION = 5000

/**
 * The last call that marked each record. Only that call removes the mark, so a record that changes again stays marked
 * for another five seconds.
 */
const latest = new WeakMap<Marked, object>()

/**
 * Marks these records as changed for five seconds. If a record changes again meanwhile, the five seconds start again.
 */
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

/** Returns `undefined` if the points are the same. Missing points count as 0. */
export const changeOf = (before = 0, now = 0): Change | undefined =>
  now > before ? 'rose' : now < before ? 'fell' : undefined

/** Adds the record to `changes` if its points have changed. Returns whether they have. */
export function noteChange(changes: Changes, record: Marked, before?: number, now?: number): boolean {
  const change = changeOf(before, now)
  if (change) changes.set(record, change)
  return !!change
}
