import { inject, provide, reactive, type InjectionKey } from 'vue'

/** Operations that links in the app's own texts can run, by name. */
type Operations = Record<string, () => unknown>

const key: InjectionKey<Operations> = Symbol('operations')

/**
 * Call it in a screen's setup: links in its texts can then run these operations, besides those of the frame around
 * it. Operations can be added to the result and removed from it later.
 */
export function offerOperations(operations: Operations): Operations {
  const offered = reactive({ ...inject(key, {}), ...operations })
  provide(key, offered)
  return offered
}

export function useOperations(): Operations {
  return inject(key, {})
}
