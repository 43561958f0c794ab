/** Parses markup into elements. Their document has no window, so no picture loads and no script runs. */
export const parseMarkup = (markup: string): HTMLElement =>
  new DOMParser().parseFromString(markup, 'text/html').body

/** The text without its markup, for places that show plain text. Entities become characters. */
export function textOf(markup = ''): string {
  const body = parseMarkup(markup)
  for (const code of body.querySelectorAll('script, style')) code.remove()
  return body.textContent ?? ''
}

/** Adds the site's host to links and pictures that have none. */
export function completeLinks(body: HTMLElement, site: string): void {
  for (const name of ['href', 'src']) {
    for (const element of body.querySelectorAll(`[${name}^="/"]`)) {
      element.setAttribute(name, new URL(element.getAttribute(name)!, site).href)
    }
  }
}
