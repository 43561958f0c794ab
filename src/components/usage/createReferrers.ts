const MAX_HISTORY = 10

/** Remembers the last pages, so that each page view can name the one before it. */
export function createReferrers(baseUrl: string) {
  const history: string[] = []

  const getReferrer = (): string | null => history.at(-1) ?? null

  /** Remembers the current page and returns the one before it. */
  function setReferrer(page: string): string | null {
    let previous = getReferrer()
    const address = page.startsWith('/') ? baseUrl + page : page
    if (!address.startsWith('http')) return previous
    while (history.length && address === previous) previous = history.pop()!
    if (address !== previous) history.push(address)
    if (history.length > MAX_HISTORY) history.shift()
    return previous
  }

  return { getReferrer, setReferrer }
}
