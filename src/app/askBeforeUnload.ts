import { getCurrentScope, onScopeDispose } from 'vue'

let mayAsk = true

/**
 * While `isUnsaved` returns true, the browser asks the user before it reloads the page, opens another site or closes
 * the tab. The router's guards don't notice any of these. Ends with the component or service that calls it.
 */
export function askBeforeUnload(isUnsaved: () => boolean): void {
  const ask = (event: BeforeUnloadEvent) => mayAsk && isUnsaved() && event.preventDefault()
  addEventListener('beforeunload', ask)
  if (getCurrentScope()) onScopeDispose(() => removeEventListener('beforeunload', ask))
}

/** Reloads the page without a question, since the app can't go on without it. */
export function reloadPage(): void {
  mayAsk = false
  location.reload()
}
