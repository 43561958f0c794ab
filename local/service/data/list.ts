/** Splits a text with names that are separated by commas. */
export function list(names: string): string[] {
  return names.trim().split(/,\s+/)
}
