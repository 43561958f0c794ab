import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { useGameService } from '@/components/game/GameService'
import { ask, tell } from '@/components/layout/popup'
import { unreachableText } from '@/components/links/reachNetwork'

const log = logger('DeviceChecks')

/** Checks whether the device's storage works. */
export async function testStorage(): Promise<'works' | 'full' | 'fails'> {
  try {
    return (await useCacheService().supported()) ? 'works' : 'full'
  } catch (fault) {
    log.warn('Storage failed:', fault)
    return (fault as { status?: string }).status === 'storage' ? 'full' : 'fails'
  }
}

/** Offers to make room when the storage is full. */
export async function checkStorage(): Promise<void> {
  const storage = await testStorage()
  if (storage === 'full') await makeRoom()
  if (storage === 'fails') {
    await tell('Storage Error', 'Please make sure you have enabled Local Storage for this application.')
  }
}

/** Asks the member, then deletes data that can be loaded again. Returns true when that was done. */
export async function makeRoom(): Promise<boolean> {
  const answer = await ask<'cancel' | 'delete'>({
    title: 'Insufficient Storage',
    text: 'Not enough storage available.\nDelete cached data for this app?',
    choices: { cancel: 'Cancel', delete: 'Delete' },
    destructive: 'delete',
    alarm: true,
    until: [],
  })
  if (answer !== 'delete') return false
  useCacheService().reset()
  useSettingsService().save()
  useGameService().save()
  return true
}

/** Tells the member that there is no connection, then checks it again. */
export async function reportNoConnection(): Promise<void> {
  await tell('Network Error', unreachableText(), ['app:online'])
  useSettingsService().isOnline()
}
