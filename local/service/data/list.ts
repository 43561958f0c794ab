/** Names as one would write them down, with commas between them. */
export function list(names: string): string[] {
  return names.trim().split(/,\s+/)
}
