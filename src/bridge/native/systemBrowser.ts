import { AppLauncher } from '@capacitor/app-launcher'
import { Browser } from '@capacitor/browser'
import type { Stop, SystemBrowserFacility } from '@/bridge/types'
import { subscription, ignoreFailure } from './subscription'

/** Opens the address in the system's browser or another app. */
export function openOutside(address: string): boolean {
  ignoreFailure(AppLauncher.openUrl({ url: address }))
  return true
}

export function systemBrowserFacility(): SystemBrowserFacility {
  let listening: Stop[] = []

  function stopListening() {
    for (const stop of listening) stop()
    listening = []
  }

  return {
    async openView(address, on) {
      // Only one page can be open, and its events don't name it. So stop listening for the previous page.
      stopListening()
      listening = [
        subscription(Browser.addListener('browserPageLoaded', () => on.loaded?.())),
        subscription(
          Browser.addListener('browserFinished', () => {
            stopListening()
            on.closed?.()
          }),
        ),
      ]
      try {
        await Browser.open({ url: address })
      } catch (error) {
        stopListening()
        throw error
      }
      on.opened?.()
    },
    closeView: () => ignoreFailure(Browser.close()),
    openOutside,
  }
}
