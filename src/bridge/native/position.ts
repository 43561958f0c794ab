import { Geolocation, type PermissionStatus } from '@capacitor/geolocation'
import type { PositionFacility } from '@/bridge/types'
import { decision } from './permission'

export const position: PositionFacility = {
  // This fails while the phone's location is switched off.
  available: () =>
    Geolocation.checkPermissions().then(
      () => true,
      () => false,
    ),
  permission: async () => decisionOf(await Geolocation.checkPermissions()),
  askPermission: async () => decisionOf(await Geolocation.requestPermissions()),
  async read(options) {
    const { coords } = await Geolocation.getCurrentPosition(options)
    return { ...coords }
  },
}

/** Android also offers "Approximate", which is enough to find the member's state. */
const decisionOf = ({ location, coarseLocation }: PermissionStatus) =>
  coarseLocation === 'granted' ? 'granted' : decision(location)
