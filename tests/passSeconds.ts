import { onTestFinished, vi } from 'vitest'

/** Lets ten seconds pass. After that, a payment no longer relies on what the app has loaded before. */
export function passSeconds(): void {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10_000 })
  onTestFinished(() => void vi.useRealTimers())
}
