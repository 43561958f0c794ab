import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { version } from '@capacitor/core/package.json'
import { Device } from '@capacitor/device'
import type { InstallationFacts, PlatformFacts } from '@/bridge/types'
import { atStart } from './atStart'

export async function platformFacts(): Promise<Omit<PlatformFacts, 'installer'>> {
  const info = await atStart(Device.getInfo())
  return {
    name: Capacitor.getPlatform(),
    native: true,
    version: info?.osVersion ?? '',
    model: info?.model ?? '',
    manufacturer: info?.manufacturer ?? '',
    virtual: info?.isVirtual ?? false,
    debugBuild: Capacitor.DEBUG ?? false,
    deviceName: info?.name ?? '',
    bridgeVersion: version,
  }
}

export async function installation(): Promise<InstallationFacts> {
  const { name, id, version, build } = await App.getInfo()
  return { name, package: id, version, code: build }
}
