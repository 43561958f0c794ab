/** What is wrong with the phone: operations, named as "storage.get", that fail or don't answer. */
export function createTrouble() {
  const failing = new Map<string, unknown>()
  const lost = new Set<string>()
  const held = new Map<string, { until: Promise<void>; release: () => void }>()

  return {
    /** From now on the operation rejects with the reason. */
    fail(operation: string, reason: unknown = new Error('Failed by the script.')): void {
      failing.set(operation, reason)
    },
    /** From now on the operation answers only once it is mended. */
    hold(operation: string): void {
      let release = () => {}
      const until = new Promise<void>((resolve) => (release = resolve))
      held.set(operation, { until, release })
    },
    /** From now on it is carried out, and the app never hears of it: as if it had ended just then. */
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
