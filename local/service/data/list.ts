/** Splits a text such as "Ines, Grady" into names. */
export function list(names: string): string[] {
  return names.trim().split(/,\s+/)
}
