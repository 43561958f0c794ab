/** Makes operations such as "storage.get" fail or hang. */
export function createTrouble() {
  const failing = new Map<string, unknown>()
  const lost = new Set<string>()
  const held = new Map<string, { until: Promise<void>; release: () => void }>()

  return {
    /** The operation rejects with this reason, until `mend`. */
    fail(operation: string, reason: unknown = new Error('Failed by the script.')): void {
      failing.set(operation, reason)
    },
    /** The operation doesn't answer until `mend`. */
    hold(operation: string): void {
      let release = () => {}
      const until = new Promise<void>((resolve) => (release = resolve))
      held.set(operation, { until, release })
    },
    /** The operation takes effect but never answers, as if the app had been closed meanwhile. */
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
