/** Removes tags from markup. Line breaks stay, and entities are left as they are. */
export function toPlaintext(markup: unknown): string {
  return String(markup ?? '')
    .replace(/<(\/p|br)[^>]*>/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .trim()
}
