import { registerPlugin } from '@capacitor/core'
import type { PurchasePluginPlugin } from 'capacitor-plugin-cdv-purchase'
import { within } from '@/bridge/within'

/**
 * The native half of the plug-in, without the 500 kB of script that it comes with: that keeps accounts of
 * its own, loses a purchase when the next one follows at once, and takes a refused finish for a done one.
 */
export const purchasePlugin = registerPlugin<PurchasePluginPlugin>('PurchasePlugin')

const PATIENCE = 20_000

/** Some calls are never answered, such as those about products when the store has no connection. */
export const answered = <T>(call: Promise<T>): Promise<T> =>
  within(PATIENCE, call, 'The store does not answer.')
