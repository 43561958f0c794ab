/** Markup as plain text: line breaks stay, tags go, entities are left as they are. */
export function toPlaintext(markup: unknown): string {
  return String(markup ?? '')
    .replace(/<(\/p|br)[^>]*>/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .trim()
}
