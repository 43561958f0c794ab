import { inject, provide, type InjectionKey } from 'vue'

/** What links in the app's own texts can run, by name. */
type Operations = Record<string, () => unknown>

const key: InjectionKey<Operations> = Symbol('operations')

/** Called in a screen's setup: texts shown on it may run these, besides those that its frame offers. */
export function offerOperations(operations: Operations): Operations {
  const offered = { ...inject(key, {}), ...operations }
  provide(key, offered)
  return offered
}

export function useOperations(): Operations {
  return inject(key, {})
}
