import { useGameService } from '@/components/game/GameService'
import { ask, tell } from '@/components/layout/popup'
import { useCacheService } from '@/components/settings/CacheService'
import { useSettingsService } from '@/components/settings/SettingsService'

/** Offers to make room when the device keeps nothing more. */
export async function checkStorage(): Promise<void> {
  const cache = useCacheService()
  const works = await cache.supported().catch((fault) => (fault.status === 'storage' ? false : undefined))
  if (works) return
  if (works === undefined) {
    const text = 'Please make sure you have enabled Local Storage for this application.'
    return tell('Storage Error', text)
  }
  await makeRoom()
}

/** Deletes, on the member's word, what can be fetched again; true when that was done. */
export async function makeRoom(): Promise<boolean> {
  const answer = await ask<'cancel' | 'delete'>({
    title: 'Insufficient Storage',
    text: 'Not enough storage available.\nDelete cached data for this app?',
    choices: { cancel: 'Cancel', delete: 'Delete' },
    destructive: 'delete',
    alarm: true,
  })
  if (answer !== 'delete') return false
  useCacheService().reset()
  useSettingsService().save()
  useGameService().save()
  return true
}

/** Once that was read the connection is looked up again; everybody hears when there is one after all. */
export async function reportNoConnection(): Promise<void> {
  const settings = useSettingsService()
  await tell(
    'Network Error',
    `The network is unreachable.\n\nIf the problem persists, please contact Qorvanta Sports at ${settings.supportPhoneLabel}.`,
  )
  settings.isOnline()
}
