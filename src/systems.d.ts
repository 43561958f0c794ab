/**
 * The app runs on iOS 15.5, on Android 7 with web view 111, and on Chrome and Edge 111, Safari 15.5 and Firefox 121.
 * So that nothing newer is called by mistake, the type check knows only the browser calls of May 2022
 * (`@typescript/lib-dom` in package.json). These are missing there, though all of those systems have them:
 */
interface Array<T> {
  findLast(wanted: (value: T, index: number) => unknown): T | undefined
  findLastIndex(wanted: (value: T, index: number) => unknown): number
}
interface ReadonlyArray<T> {
  findLast(wanted: (value: T, index: number) => unknown): T | undefined
}

/** Only newer systems have this: check for it before use. */
interface Navigator {
  readonly wakeLock: { request(type: 'screen'): Promise<WakeLockSentinel> }
}
interface WakeLockSentinel {
  release(): Promise<void>
}
