import { toRaw } from 'vue'

/** A record whose points change while it is on the screen. */
export interface Marked {
  /** The points have just changed: the row shows it by the class "changed". */
  changed?: boolean
  /** The last change took points away. */
  fell?: boolean
}

/** ms */
const DURATION = 5000

/** The latest call that marked a record: earlier ones no longer end its mark. */
const latest = new WeakMap<Marked, object>()

/** Marks records as changed for five seconds, counted anew when a record changes again. */
export function markChanged(records: Iterable<Marked>): void {
  const call = {}
  const marked = [...records]
  for (const record of marked) {
    record.changed = true
    latest.set(toRaw(record), call)
  }
  setTimeout(() => {
    for (const record of marked) if (latest.get(toRaw(record)) === call) record.changed = false
  }, DURATION)
}
