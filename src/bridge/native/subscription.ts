import type { PluginListenerHandle } from '@capacitor/core'
import type { Stop } from '@/bridge/types'

/** Plug-ins return a listener's handle as a promise. This makes a function that can be called at any time. */
export function subscription(handle: Promise<PluginListenerHandle>): Stop {
  return () => void handle.then((it) => it.remove())
}

/** For calls that some phones refuse, where nothing depends on the result. */
export function ignoreFailure(call: Promise<unknown>): void {
  call.catch(() => {})
}
