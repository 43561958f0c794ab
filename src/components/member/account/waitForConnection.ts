import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'

/** Waits for a connection. Resolves false if the member leaves the screen before there is one. */
export function waitForConnection(visit: AbortSignal): Promise<boolean> {
  if (useSettingsService().online) return Promise.resolve(true)
  return new Promise((resolve) => {
    const stop = listen('app:online', () => end(true))
    const end = (found: boolean) => {
      stop()
      resolve(found)
    }
    visit.addEventListener('abort', () => end(false), { once: true })
  })
}
