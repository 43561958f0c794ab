import type { PluginListenerHandle } from '@capacitor/core'
import type { Stop } from '@/bridge/types'

/** The plug-ins hand over the end of a subscription late; ours can be called at once. */
export function subscription(handle: Promise<PluginListenerHandle>): Stop {
  return () => void handle.then((it) => it.remove())
}

/** For wishes about the device's looks: a device that can't fulfil one stays as it is. */
export function wish(call: Promise<unknown>): void {
  call.catch(() => {})
}
