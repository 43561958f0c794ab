import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'

/** Waits for a connection; false when the member didn't. */
export function connected(visit: AbortSignal): Promise<boolean> {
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
