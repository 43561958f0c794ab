import { browserBridge } from '@/bridge/browser'
import type { Bridge } from './types'

export type * from './types'

let current: Bridge | undefined

/** The phone that the app runs on. */
export function bridge(): Bridge {
  if (!current && inNativeShell()) throw new Error('The phone is not open yet: await openBridge() first')
  return (current ??= browserBridge())
}

/**
 * Awaited once, before the app is built. The code for the native facilities is fetched only inside
 * the native shell, so a browser never loads it.
 */
export async function openBridge(): Promise<Bridge> {
  return (current ??= await load())
}

/** Puts another phone in place: the scripted one, or a test's. */
export function installBridge(phone: Bridge): void {
  current = phone
}

/** The same for a phone whose code is fetched only when the app opens it. */
export function provideBridge(loader: () => Promise<Bridge>): void {
  load = loader
}

let load = async (): Promise<Bridge> =>
  inNativeShell() ? (await import('@/bridge/native')).nativeBridge() : browserBridge()

/** The native shell lays its message channel into the page before any script runs. */
function inNativeShell(): boolean {
  const page = globalThis as { androidBridge?: unknown; webkit?: { messageHandlers?: { bridge?: unknown } } }
  return !!(page.androidBridge ?? page.webkit?.messageHandlers?.bridge)
}
