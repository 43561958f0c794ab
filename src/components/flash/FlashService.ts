import { defineStore } from 'pinia'
import { nextTick, reactive } from 'vue'
import type { Router } from 'vue-router'
import { broadcast } from '@/app/events'
import { OwnText } from '@/components/markup/ownText'

export type FlashLevel = 'error' | 'warning' | 'info' | 'success'

export interface FlashMessage {
  level: FlashLevel
  /** A string may come from outside. Only an `OwnText` can have links that run something in the app. */
  text: string | OwnText
  /** Name of an icon; that of the level when empty. */
  icon?: string
}

const levels: unknown[] = ['error', 'warning', 'info', 'success']

/** So long after it was shown, a message still goes along to the next screen. */
const CARRIED_FOR = 750

export const useFlashService = defineStore('FlashService', () => {
  let pending: FlashMessage[] = reactive([])
  let reset: ReturnType<typeof setTimeout> | undefined
  /** The address to which the messages belong, if they do. */
  let home: string | undefined

  function publish(messages = pending): void {
    clearTimeout(reset)
    if (messages !== pending) home = undefined
    pending = messages
    broadcast('flash:message', pending, acknowledge)
  }

  function acknowledge(): void {
    clearTimeout(reset)
    reset = setTimeout(() => (pending = reactive([])), CARRIED_FOR)
  }

  /** The address changed: what was just shown is shown again by the new screen, the rest is cleared. */
  async function carryOver(): Promise<void> {
    await nextTick()
    publish(home === undefined || home === window.location.hash ? pending : reactive([]))
  }

  /** What was just shown is about this screen: it doesn't go along to another. */
  const stay = () => void (home = window.location.hash)

  function dismiss(messages: FlashMessage[], index: number): void {
    if (!(index >= 0)) return
    const [removed] = messages.splice(index, 1)
    broadcast('flash:cleanup', removed ?? false)
  }

  return { publish, carryOver, stay, dismiss }
})

export function carryNotices(router: Router): void {
  router.afterEach((_to, _from, failure) => {
    if (!failure) void useFlashService().carryOver()
  })
}

/** The words in whatever a reply or a failure holds: a text, an error, a record of texts. */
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
  /** Removes all messages, also one that was shown just now: what it says isn't true any more. */
  clear(): void
  /** Shows what is still held: clears old messages, and keeps one that was shown just now. */
  (): void
  (level: FlashLevel, text: unknown, icon?: string): void
  /** Success messages, or finished ones. */
  (messages: string | OwnText | (string | OwnText | FlashMessage)[]): void
  error(reason?: unknown, icon?: string): void
  warning(text: unknown, icon?: string): void
  info(text: unknown, icon?: string): void
  success(text: unknown, icon?: string): void
}

/**
 * Short notices at the top of the screen's content; each call replaces those before it. A reason may
 * be what a failed call gave: a text, an error, a record or a list of them.
 */
export const $flash: Flash = Object.assign(flash as Flash, {
  clear: () => useFlashService().publish(reactive([])),
  error: at('error'),
  warning: at('warning'),
  info: at('info'),
  success: at('success'),
})
