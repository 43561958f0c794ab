import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { count, isRecord } from '@/app/readers'
import { useCacheService, type EntryOptions } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { OwnText } from '@/components/markup/ownText'
import { announcementText } from './announcementText'
import { $flash, type FlashLevel } from './FlashService'

/** How a notice looks, and for how long it isn't repeated (12 hours, unless told otherwise). */
type Look = FlashLevel | ({ level: FlashLevel; icon?: string } & EntryOptions)

/** Notices that are shown once in their time, however often they arrive. */
export const useAnnouncementService = defineStore('AnnouncementService', () => {
  const cache = useCacheService()
  const store = openStore('announcements')

  /** A text, the app's own or the server's; a record with such `content`; or a list of them. False when none is new. */
  function show(message: unknown, look: Look = 'info'): boolean {
    const { level, icon, maxAge } = typeof look === 'string' ? { level: look } : look
    const news: (string | OwnText)[] = []
    for (const text of textsOf(message)) {
      if (hasShown(text)) continue
      nowShown(text, { maxAge })
      news.push(text)
    }
    if (news.length) $flash(level, news, icon)
    return news.length > 0
  }

  /** How often in its time. */
  function hasShown(text: string | OwnText): number {
    const key = keyOf(text)
    return cache.isExpired(store, key) ? 0 : count(cache.get(store, key))
  }

  /** Takes the notice for shown. */
  function nowShown(text: string | OwnText, options?: EntryOptions): void {
    cache.set(store, keyOf(text), hasShown(text) + 1, options)
  }

  const clearCache = () => cache.clear(store)

  listen('reply:announcement', (message) => show(message))

  return { show, hasShown, nowShown, clearCache }
})

function textsOf(message: unknown): (string | OwnText)[] {
  if (message instanceof OwnText) return [message]
  if (Array.isArray(message)) return message.flatMap(textsOf)
  if (isRecord(message)) return textsOf(message.content)
  const text = message ? announcementText(String(message)) : ''
  return text ? [text] : []
}

/** Short, whatever the length of the text. */
function keyOf(text: string | OwnText): string {
  let hash = 0
  for (const sign of announcementText(String(text))) hash = (hash * 31 + sign.codePointAt(0)!) | 0
  return `/announcement/${hash}`
}
