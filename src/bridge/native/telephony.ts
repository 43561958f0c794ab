import { AppLauncher } from '@capacitor/app-launcher'
import type { TelephonyFacility } from '@/bridge/types'

export const telephony: TelephonyFacility = {
  // Phones don't tell apps their type, only whether they can make calls.
  async phoneType() {
    const { value } = await AppLauncher.canOpenUrl({ url: 'tel:0' })
    return value ? 'PHONE' : 'NONE'
  },
}
