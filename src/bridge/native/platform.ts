import { Capacitor } from '@capacitor/core'
import { Device } from '@capacitor/device'
import type { PlatformFacts } from '@/bridge/types'

export async function platformFacts(): Promise<Omit<PlatformFacts, 'installer'>> {
  // The app must start whatever this answers; without the facts it treats the device as any other.
  const info = await Device.getInfo().catch(() => undefined)
  return {
    name: Capacitor.getPlatform(),
    native: true,
    version: info?.osVersion ?? '',
    model: info?.model ?? '',
    manufacturer: info?.manufacturer ?? '',
    virtual: info?.isVirtual ?? false,
    debugBuild: Capacitor.DEBUG ?? false,
  }
}
