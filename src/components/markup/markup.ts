/** Markup as elements to work on. In a document without a window nothing loads and nothing runs. */
export const parseMarkup = (markup: string): HTMLElement =>
  new DOMParser().parseFromString(markup, 'text/html').body

/** The words of a markup text, for places that show no markup. Also reads characters written as entities. */
export const textOf = (markup = ''): string => parseMarkup(markup).textContent ?? ''

/** Links and pictures of the site that the text came from get its host. */
export function completeLinks(body: HTMLElement, site: string): void {
  for (const name of ['href', 'src']) {
    for (const element of body.querySelectorAll(`[${name}^="/"]`)) {
      element.setAttribute(name, new URL(element.getAttribute(name)!, site).href)
    }
  }
}
