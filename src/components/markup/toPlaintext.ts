/** Removes tags from markup, and scripts with their text. Line breaks stay, and entities are left as they are. */
export function toPlaintext(markup: unknown): string {
  return String(markup ?? '')
    .replace(/<(script|style)\b.*?<\/\1\s*>/gis, '')
    .replace(/<(\/p|br)[^>]*>/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .trim()
}
