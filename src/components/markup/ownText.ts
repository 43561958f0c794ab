/**
 * Markup that the app itself composed. Being a class, no text from outside can pass for it: everything
 * else that is shown as markup is cleaned first.
 */
export class OwnText {
  constructor(readonly markup: string) {}

  toString(): string {
    return this.markup
  }
}

/**
 * Composes such a text. What is put into it is shown as it stands, unless it is own text, too.
 * A link may run an operation that the screen offers under that name (`offerOperations`):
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
