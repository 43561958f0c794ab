/** Makes operations of the scripted phone fail or hang. Their names are for example "storage.get". */
export function createTrouble() {
  const failing = new Map<string, unknown>()
  const lost = new Set<string>()
  const held = new Map<string, { until: Promise<void>; release: () => void }>()

  return {
    /** Lets the operation fail with this reason, until `mend` is called. */
    fail(operation: string, reason: unknown = new Error('Failed by the script.')): void {
      failing.set(operation, reason)
    },
    /** Lets the operation wait, until `mend` is called. */
    hold(operation: string): void {
      let release = () => {}
      const until = new Promise<void>((resolve) => (release = resolve))
      held.set(operation, { until, release })
    },
    /** Carries out the operation but never reports its result, as if the app had been closed meanwhile. */
    lose(operation: string): void {
      lost.add(operation)
    },
    mend(operation: string): void {
      failing.delete(operation)
      lost.delete(operation)
      held.get(operation)?.release()
      held.delete(operation)
    },
    async answer<T>(operation: string, make: () => T | Promise<T>): Promise<T> {
      await held.get(operation)?.until
      if (failing.has(operation)) throw failing.get(operation)
      const made = make()
      return lost.has(operation) ? new Promise(() => {}) : made
    },
  }
}

export type Answer = ReturnType<typeof createTrouble>['answer']
