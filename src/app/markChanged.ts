import { toRaw } from 'vue'

/** A record whose figures change while it is shown. */
export interface Marked {
  /** They have just changed: shown with the class "changed". */
  changed?: boolean
  /** The change was for the worse. */
  fell?: boolean
}

const GLOW = 5000

/** For each record, when it was marked last. */
const newest = new WeakMap<Marked, object>()

/** Lets records glow for five seconds, counted anew when one changes again. */
export function markChanged(records: Iterable<Marked>): void {
  const own = {}
  const marked = [...records]
  for (const record of marked) {
    record.changed = true
    newest.set(toRaw(record), own)
  }
  setTimeout(() => {
    for (const record of marked) if (newest.get(toRaw(record)) === own) record.changed = false
  }, GLOW)
}
