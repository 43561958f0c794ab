import { AppLauncher } from '@capacitor/app-launcher'
import { Browser } from '@capacitor/browser'
import type { Stop, SystemBrowserFacility } from '@/bridge/types'
import { subscription, wish } from './subscription'

/** The web view opens no windows of its own: the system is asked. */
export function openOutside(address: string): boolean {
  wish(AppLauncher.openUrl({ url: address }))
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
      // Only one view can be open, and its events don't say which they are about.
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
    closeView: () => wish(Browser.close()),
    openOutside,
  }
}
