import { Geolocation, type PermissionStatus } from '@capacitor/geolocation'
import type { PositionFacility } from '@/bridge/types'
import { decision } from './permission'

export const position: PositionFacility = {
  // The question itself fails while the device's location switch is off.
  available: () =>
    Geolocation.checkPermissions().then(
      () => true,
      () => false,
    ),
  permission: async () => answerOf(await Geolocation.checkPermissions()),
  askPermission: async () => answerOf(await Geolocation.requestPermissions()),
  async read(options) {
    const { coords } = await Geolocation.getCurrentPosition(options)
    return { ...coords }
  },
}

/** Android also offers "Approximate", which is exact enough to find the member's state. */
const answerOf = ({ location, coarseLocation }: PermissionStatus) =>
  coarseLocation === 'granted' ? 'granted' : decision(location)
