import { AppLauncher } from '@capacitor/app-launcher'
import type { TelephonyFacility } from '@/bridge/types'

export const telephony: TelephonyFacility = {
  // An app isn't told the kind of phone, only whether something on the device makes calls.
  async phoneType() {
    const { value } = await AppLauncher.canOpenUrl({ url: 'tel:0' })
    return value ? 'PHONE' : 'NONE'
  },
}
