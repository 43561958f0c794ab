/**
 * The code is checked against what the oldest supported systems have: see "Systems" in docs/architecture.md. They
 * also have:
 */
interface Array<T> {
  findLast(wanted: (value: T, index: number) => unknown): T | undefined
  findLastIndex(wanted: (value: T, index: number) => unknown): number
}
interface ReadonlyArray<T> {
  findLast(wanted: (value: T, index: number) => unknown): T | undefined
}

/** Newer ones have this, too: ask whether it is there. */
interface Navigator {
  readonly wakeLock: { request(type: 'screen'): Promise<WakeLockSentinel> }
}
interface WakeLockSentinel {
  release(): Promise<void>
}
