/** Cleans markup from outside. Its code is large, so it is loaded with the first text that needs it. */
export let clean: (typeof import('./safeMarkup'))['safeMarkup'] | undefined

export async function fetchCleaner(): Promise<void> {
  clean = (await import('./safeMarkup')).safeMarkup
}
