import { AppLauncher } from '@capacitor/app-launcher'
import type { TelephonyFacility } from '@/bridge/types'

export const telephony: TelephonyFacility = {
  // Phones only tell apps whether they can make calls.
  async phoneType() {
    const { value } = await AppLauncher.canOpenUrl({ url: 'tel:0' })
    return value ? 'PHONE' : 'NONE'
  },
}
