import type { Stop } from './types'

/** One thing that can be heard of, and those who listen. */
export function signal<Told extends unknown[]>() {
  const listeners = new Set<(...told: Told) => void>()
  return {
    on(listener: (...told: Told) => void): Stop {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    tell(...told: Told): void {
      for (const listener of [...listeners]) listener(...told)
    },
  }
}
