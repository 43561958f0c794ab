import type { Stop } from './types'

/** An event with its listeners. */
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
