import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { count, isRecord } from '@/app/readers'
import { useCacheService, type EntryOptions } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { OwnText } from '@/components/markup/ownText'
import { announcementText } from './announcementText'
import { $flash, type FlashLevel, type FlashMessage } from './FlashService'

/** `maxAge` is the time (ms) before the notice may be shown again, 12 hours by default. */
type NoticeStyle = Omit<FlashMessage, 'text'> & EntryOptions

/**
 * Notices from the server come with many replies. This service shows each of them once in 12 hours, through `$flash`.
 */
export const useAnnouncementService = defineStore('AnnouncementService', () => {
  const cache = useCacheService()
  const store = openStore('announcements')

  /**
   * Shows the notices that are new. `message` is a text, a record with a text in `content`, or a list of them.
   * Returns false when none is new.
   */
  function show(message: unknown, style: FlashLevel | NoticeStyle = 'info'): boolean {
    const { maxAge, ...look }: NoticeStyle = typeof style === 'string' ? { level: style } : style
    const unseen: (string | OwnText)[] = []
    for (const text of textsOf(message)) {
      if (hasShown(text)) continue
      nowShown(text, { maxAge })
      unseen.push(text)
    }
    if (unseen.length) $flash(unseen.map((text) => ({ ...look, text })))
    return unseen.length > 0
  }

  /** How often the notice was shown in the last 12 hours. */
  function hasShown(text: string | OwnText): number {
    const key = keyOf(text)
    return cache.isExpired(store, key) ? 0 : count(cache.get(store, key))
  }

  /** Marks the notice as shown. */
  function nowShown(text: string | OwnText, options?: EntryOptions): void {
    cache.set(store, keyOf(text), hasShown(text) + 1, options)
  }

  const clearCache = () => cache.clear(store)

  listen('reply:announcement', (message) => show(message, { level: 'info', isKept: true }))

  return { show, hasShown, nowShown, clearCache }
})

function textsOf(message: unknown): (string | OwnText)[] {
  if (message instanceof OwnText) return [message]
  if (Array.isArray(message)) return message.flatMap(textsOf)
  if (isRecord(message)) return textsOf(message.content)
  const text = message ? announcementText(String(message)) : ''
  return text ? [text] : []
}

/** A short key for the notice, however long its text is. */
function keyOf(text: string | OwnText): string {
  let hash = 0
  for (const sign of announcementText(String(text))) hash = (hash * 31 + sign.codePointAt(0)!) | 0
  return `/announcement/${hash}`
}
