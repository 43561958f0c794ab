import { defineStore } from 'pinia'
import { nextTick, reactive } from 'vue'
import type { Router } from 'vue-router'
import { broadcast } from '@/app/events'
import { OwnText } from '@/components/markup/ownText'

export type FlashLevel = 'error' | 'warning' | 'info' | 'success'

export interface FlashMessage {
  level: FlashLevel
  /** A `string` may come from outside. Only in an `OwnText` can links run an operation of the app. */
  text: string | OwnText
  /** The icon; by default the one of the level. */
  icon?: string
}

const levels: unknown[] = ['error', 'warning', 'info', 'success']

/** If the member opens another screen within this many ms, the message appears there again. */
const CARRIED_FOR = 750

export const useFlashService = defineStore('FlashService', () => {
  let pending: FlashMessage[] = reactive([])
  let reset: ReturnType<typeof setTimeout> | undefined
  /** If set, the messages are shown only at this address. */
  let onlyAddress: string | undefined

  function publish(messages = pending): void {
    clearTimeout(reset)
    if (messages !== pending) onlyAddress = undefined
    pending = messages
    broadcast('flash:message', pending, acknowledge)
  }

  function acknowledge(): void {
    clearTimeout(reset)
    reset = setTimeout(() => (pending = reactive([])), CARRIED_FOR)
  }

  /** When the address changes: recent messages appear again on the new screen, older ones go. */
  async function carryOver(): Promise<void> {
    await nextTick()
    publish(onlyAddress === undefined || onlyAddress === window.location.hash ? pending : reactive([]))
  }

  /** The recent messages are about this screen only: don't show them on the next one. */
  const showOnlyHere = () => void (onlyAddress = window.location.hash)

  function dismiss(messages: FlashMessage[], index: number): void {
    if (!(index >= 0)) return
    const [removed] = messages.splice(index, 1)
    broadcast('flash:cleanup', removed ?? false)
  }

  return { publish, carryOver, showOnlyHere, dismiss }
})

export function carryNotices(router: Router): void {
  router.afterEach((_to, _from, failure) => {
    if (!failure) void useFlashService().carryOver()
  })
}

/** Finds the text in a reply's or failure's value: a text, an error, or a record of texts. */
function wording(value: unknown): string | OwnText {
  if (value instanceof OwnText) return value
  if (value instanceof Error) return value.message
  if (value && typeof value === 'object') {
    const { content, ...others } = value as Record<string, unknown>
    const found = [content, ...Object.values(others)].find(Boolean)
    return found === undefined ? '' : wording(found)
  }
  return value === undefined || value === null || value === false ? '' : String(value)
}

function build(level: FlashLevel, text: unknown, icon?: string): FlashMessage[] {
  const texts = (Array.isArray(text) ? text : [text]).map(wording).filter((words) => String(words).trim())
  if (!texts.length && level === 'error') texts.push('Unknown error.')
  return texts.map((words) => ({ level, text: words, icon }))
}

const isFinished = (value: unknown): value is FlashMessage =>
  typeof value === 'object' && value !== null && 'text' in value && Boolean(value.text)

function flash(level?: unknown, text?: unknown, icon?: string): void {
  const { publish } = useFlashService()
  if (!level) publish()
  else if (Array.isArray(level))
    publish(reactive(level.flatMap((item) => (isFinished(item) ? [item] : build('success', item)))))
  else if (levels.includes(level)) publish(reactive(build(level as FlashLevel, text, icon)))
  else publish(reactive(build('success', level, icon)))
}

const at = (level: FlashLevel) => (text?: unknown, icon?: string) => flash(level, text, icon)

interface Flash {
  /** Removes all messages, even a recent one that is no longer true. */
  clear(): void
  /** Removes old messages, but keeps a recent one. */
  (): void
  (level: FlashLevel, text: unknown, icon?: string): void
  /** Texts are shown as success messages; records have their own level. */
  (messages: string | OwnText | (string | OwnText | FlashMessage)[]): void
  error(reason?: unknown, icon?: string): void
  warning(text: unknown, icon?: string): void
  info(text: unknown, icon?: string): void
  success(text: unknown, icon?: string): void
}

/**
 * Shows short notices at the top of the screen. Each call replaces the notices before. `reason` may be anything that
 * a failed call returned: a text, an error, a record or a list of them.
 */
export const $flash: Flash = Object.assign(flash as Flash, {
  clear: () => useFlashService().publish(reactive([])),
  error: at('error'),
  warning: at('warning'),
  info: at('info'),
  success: at('success'),
})
