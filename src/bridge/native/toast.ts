import { Toast } from '@capacitor/toast'
import type { ToastFacility } from '@/bridge/types'

export const toast: ToastFacility = {
  async show(text, { long, position }) {
    // Android answers before the toast appears.
    const gone = new Promise((resolve) => setTimeout(resolve, long ? 3500 : 2000))
    await Toast.show({ text, duration: long ? 'long' : 'short', position })
    await gone
  },
  // Neither iPhones nor Android can hide a toast early.
  hide() {},
}
