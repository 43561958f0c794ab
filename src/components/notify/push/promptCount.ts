import { logger } from '@/app/logger'
import { count, isRecord } from '@/app/readers'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'

const log = logger('PushNotifyService')
const KEY = 'settings'

/** The number of occasions to ask about notifications so far. -1: don't ask any more. */
export const promptCount = (): number => count(record().counter)

export function setPromptCount(counter: number): void {
  useCacheService().set(openStore('notifications'), KEY, { ...record(), counter })
}

function record(): Record<string, unknown> {
  const kept = useCacheService().get(openStore('notifications'), KEY) ?? earlier()
  return isRecord(kept) ? kept : {}
}

/** Moves the record of earlier app versions into the cache store. */
function earlier(): unknown {
  try {
    const text = localStorage.getItem('notifications')
    if (!text) return undefined
    const found: unknown = JSON.parse(text)
    if (useCacheService().set(openStore('notifications'), KEY, found))
      localStorage.removeItem('notifications')
    return found
  } catch (reason) {
    log.warn('[PUSH] Earlier settings not read:', reason)
    return undefined
  }
}
