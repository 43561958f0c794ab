import { Geolocation } from '@capacitor/geolocation'
import type { PositionFacility } from '@/bridge/types'
import { decision } from './permission'

export const position: PositionFacility = {
  // The question itself fails while the device's location switch is off.
  available: () =>
    Geolocation.checkPermissions().then(
      () => true,
      () => false,
    ),
  permission: async () => decision((await Geolocation.checkPermissions()).location),
  askPermission: async () => decision((await Geolocation.requestPermissions()).location),
  async read(options) {
    const { coords } = await Geolocation.getCurrentPosition(options)
    return { ...coords }
  },
}
