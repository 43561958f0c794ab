import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'

/** Asks the member to connect. Returns false when they gave up. */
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
