/**
 * Returns a random number from 0 to less than 1. The numbers depend only on the keys given to `random`, so every run
 * gets the same ones.
 */
export type Random = () => number

export function random(...keys: (string | number)[]): Random {
  let state = hash(keys.join('|'))
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

export function hash(text: string): number {
  let sum = 0x811c9dc5
  for (let i = 0; i < text.length; i++) sum = Math.imul(sum ^ text.charCodeAt(i), 0x01000193)
  return sum >>> 0
}

/** Returns a whole number from 0 to `limit` - 1. */
export function below(limit: number, next: Random): number {
  return Math.floor(next() * limit)
}

export function pick<T>(list: readonly T[], next: Random): T {
  return list[below(list.length, next)]!
}

export function shuffled<T>(list: readonly T[], next: Random): T[] {
  const copy = [...list]
  for (let i = copy.length - 1; i > 0; i--) {
    const j = below(i + 1, next)
    ;[copy[i], copy[j]] = [copy[j]!, copy[i]!]
  }
  return copy
}
