import type { Stop } from './types'

/** An event with its listeners. */
export function signal<Data extends unknown[]>() {
  const listeners = new Set<(...data: Data) => void>()
  return {
    on(listener: (...data: Data) => void): Stop {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    tell(...data: Data): void {
      for (const listener of [...listeners]) listener(...data)
    },
  }
}
