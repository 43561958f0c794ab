/** Readers for what arrives from outside: one meaning for every way in which the server writes it. */

/** Yes is true, "true", "1", "Y" or "T"; everything else is no. */
export const flag = (value: unknown): boolean =>
  typeof value !== 'number' && /^(true|[1YT])$/.test(String(value))

/** A list of one may come as the bare entry. */
export function list<T = unknown>(value: T | T[] | null | undefined): T[] {
  if (value === null || value === undefined || value === ('' as unknown)) return []
  return Array.isArray(value) ? value : [value]
}

/** A whole number; the fallback for "-", "" and everything else that is none. */
export function count(value: unknown, fallback = 0): number {
  const number = typeof value === 'number' ? Math.trunc(value) : parseInt(String(value ?? ''), 10)
  return Number.isFinite(number) ? number : fallback
}

/** A decimal number, read like a count. */
export function amount(value: unknown, fallback = 0): number {
  const number = typeof value === 'number' ? value : parseFloat(String(value ?? ''))
  return Number.isFinite(number) ? number : fallback
}

/** Points and places: "-" and "" mean that there are none yet, which isn't 0. */
export function figure(value: unknown): number | undefined {
  const number = amount(value, NaN)
  return Number.isNaN(number) ? undefined : number
}

/** The record with these fields as figures. */
export function withFigures<T extends object>(data: T, ...names: string[]): T {
  const read = { ...data } as Record<string, unknown>
  for (const name of names) if (name in read) read[name] = figure(read[name])
  return read as T
}

export const cents = (value: number): number => Math.round(value * 100) / 100

/** Ids compare as text: 7 is "7". */
export const sameId = (a: unknown, b: unknown): boolean =>
  a !== null && a !== undefined && b !== null && b !== undefined && String(a) === String(b)

/** Some replies put the id into a record. */
export const idOf = (value: unknown): number | string | undefined =>
  ((isRecord(value) ? value.id : value) as number | string) || undefined

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** The text without its percent escapes; one with a "%" of its own stays as it is. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Text of an `error` in any of its shapes: a text, a record with `content` or `message`, a list. */
export function errorText(error: unknown): string {
  if (Array.isArray(error)) return error.map(errorText).filter(Boolean).join('\n')
  if (isRecord(error)) return errorText(error.content || error.message || '')
  return error === null || error === undefined || error === false ? '' : String(error)
}

/** Does the text hold one of the phrases, as whole words in any case? */
export function says(text: string, phrases: string[]): boolean {
  const words = ` ${text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, ' ')} `
  return phrases.some((phrase) => words.includes(` ${phrase.toLowerCase()} `))
}
