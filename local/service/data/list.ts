/** Splits names that are written with commas between them. */
export function list(names: string): string[] {
  return names.trim().split(/,\s+/)
}
