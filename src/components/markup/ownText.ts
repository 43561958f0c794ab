/**
 * Markup that the app itself composed. It is a class, so that no text from outside can pass for it. All other markup
 * is cleaned before it is shown.
 */
export class OwnText {
  constructor(readonly markup: string) {}

  toString(): string {
    return this.markup
  }
}

/**
 * Composes an `OwnText`. Inserted values appear as plain text, unless they are an `OwnText`, too. A link can run an
 * operation that the screen offers (`offerOperations`):
 *
 *     own`Signups end soon. <a data-run="promptForUpgrade">Upgrade today!</a>`
 */
export function own(texts: TemplateStringsArray, ...values: unknown[]): OwnText {
  const shown = values.map((value) =>
    value instanceof OwnText ? value.markup : escapeMarkup(String(value ?? '')),
  )
  return new OwnText(texts.map((text, i) => text + (shown[i] ?? '')).join(''))
}

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

export function escapeMarkup(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => entities[sign]!)
}
