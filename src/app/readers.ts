/** Readers for server data, which writes the same value in several ways. */

/** "true", "1", "Y" and "T" mean yes; anything else means no. */
export const flag = (value: unknown): boolean =>
  typeof value !== 'number' && /^(true|[1YT])$/.test(String(value))

/** The server sends a list with one entry as that entry alone. Returns a list in any case. */
export function list<T = unknown>(value: T | T[] | null | undefined): T[] {
  if (value === null || value === undefined || value === ('' as unknown)) return []
  return Array.isArray(value) ? value : [value]
}

/** Returns the records of a list, without entries such as texts. */
export const records = (value: unknown): Record<string, unknown>[] => list(value).filter(isRecord)

/** Reads a whole number. Returns the fallback for "-", "" and anything else that isn't one. */
export function count(value: unknown, fallback = 0): number {
  const number = typeof value === 'number' ? Math.trunc(value) : parseInt(String(value ?? ''), 10)
  return Number.isFinite(number) ? number : fallback
}

/** Reads a decimal number; otherwise like `count`. */
export function amount(value: unknown, fallback = 0): number {
  const number = typeof value === 'number' ? value : parseFloat(String(value ?? ''))
  return Number.isFinite(number) ? number : fallback
}

/** Reads points and ranks. "-" and "" mean "none yet", which is not 0. */
export function figure(value: unknown): number | undefined {
  const number = amount(value, NaN)
  return Number.isNaN(number) ? undefined : number
}

/** Returns a copy of the record in which `figure` has read the named fields: points and ranks as numbers. */
export function withFigures<T extends object>(data: T, ...names: string[]): T {
  const read = { ...data } as Record<string, unknown>
  for (const name of names) if (name in read) read[name] = figure(read[name])
  return read as T
}

export const cents = (value: number): number => Math.round(value * 100) / 100

/** Compare ids as text: 7 equals "7". */
export const sameId = (a: unknown, b: unknown): boolean =>
  a !== null && a !== undefined && b !== null && b !== undefined && String(a) === String(b)

/** Some replies wrap the id in a record. */
export const idOf = (value: unknown): number | string | undefined =>
  ((isRecord(value) ? value.id : value) as number | string) || undefined

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Decodes percent escapes. A text with a plain "%" stays as it is. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Finds the text of a server's `error`, which may be a text, a list, or a record with `content` or `message`. */
export function errorText(error: unknown): string {
  if (Array.isArray(error)) return error.map(errorText).filter(Boolean).join('\n')
  if (isRecord(error)) return errorText(error.content || error.message || '')
  return error === null || error === undefined || error === false ? '' : String(error)
}

/** Does the text contain one of the phrases, as whole words in any case? */
export function says(text: string, phrases: string[]): boolean {
  const words = ` ${text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, ' ')} `
  return phrases.some((phrase) => words.includes(` ${phrase.toLowerCase()} `))
}
