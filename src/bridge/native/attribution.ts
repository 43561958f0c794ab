import { registerPlugin } from '@capacitor/core'
import type { AttributionFacility } from '@/bridge/types'

/** The app's own plug-in: `AttributionPlugin.swift`. */
const plugin = registerPlugin<{ read(): Promise<Record<string, unknown>> }>('Attribution')

export const attribution: AttributionFacility = {
  async read() {
    const details = await plugin.read()
    return Object.keys(details).length ? details : null
  },
}
