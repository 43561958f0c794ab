import { browserBridge } from '@/bridge/browser'
import type { Bridge } from './types'

export type * from './types'

let current: Bridge | undefined

/** The phone that the app runs on. */
export function bridge(): Bridge {
  if (!current && inInstalledApp()) throw new Error('The phone is not open yet: await openBridge() first')
  return (current ??= browserBridge())
}

/** Must resolve before the app is created. Browsers don't load the code for native facilities. */
export async function openBridge(): Promise<Bridge> {
  return (current ??= await load())
}

/** Replaces the phone, for tests. */
export function installBridge(phone: Bridge): void {
  current = phone
}

/** Replaces the phone with one that is loaded when the app starts. */
export function provideBridge(loader: () => Promise<Bridge>): void {
  load = loader
}

let load = async (): Promise<Bridge> =>
  inInstalledApp() ? (await import('@/bridge/native')).nativeBridge() : browserBridge()

/** The installed app adds a message channel to the page before any script runs. */
function inInstalledApp(): boolean {
  const page = globalThis as { androidBridge?: unknown; webkit?: { messageHandlers?: { bridge?: unknown } } }
  return !!(page.androidBridge ?? page.webkit?.messageHandlers?.bridge)
}
