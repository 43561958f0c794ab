import { defineStore } from 'pinia'
import { nextTick, reactive } from 'vue'
import type { Router } from 'vue-router'
import { broadcast, listen } from '@/app/events'
import { OwnText } from '@/components/markup/ownText'

export type FlashLevel = 'error' | 'warning' | 'info' | 'success'

export interface FlashMessage {
  level: FlashLevel
  /** A `string` may come from outside. Only in an `OwnText` can links run an operation of the app. */
  text: string | OwnText
  /** The icon; by default the one of the level. */
  icon?: string
  /**
   * True for news that the member sees only once, such as a confirmation. Later notices appear below it instead of
   * replacing it.
   */
  isKept?: boolean
  /**
   * The notice is about a missing connection. It goes once the phone is online again, or with the answer to a request
   * that was sent after this time (ms).
   */
  untilOnline?: number
}

const levels: unknown[] = ['error', 'warning', 'info', 'success']

/** If the member opens another screen within this many ms, the message appears there again. */
const CARRIED_FOR = 750

export const useFlashService = defineStore('FlashService', () => {
  let pending: FlashMessage[] = reactive([])
  /** The messages on the screen. Unlike `pending`, they may have appeared long ago. */
  let shown = pending
  let reset: ReturnType<typeof setTimeout> | undefined
  /** If set, the messages are shown only at this address. */
  let onlyAddress: string | undefined

  function publish(messages = pending): void {
    clearTimeout(reset)
    if (messages !== pending) onlyAddress = undefined
    pending = shown = messages
    broadcast('flash:message', pending, acknowledge)
  }

  /** Shows these messages instead of the present ones, except those that are kept. */
  const replace = (messages: FlashMessage[]): void =>
    publish(reactive([...shown.filter((one) => one.isKept && !isAmong(messages, one)), ...messages]))

  /** Shows this message below the present ones. */
  const add = (message: FlashMessage): void =>
    publish(reactive([...shown.filter((one) => !isAmong([message], one)), message]))

  function acknowledge(): void {
    clearTimeout(reset)
    reset = setTimeout(() => (pending = reactive([])), CARRIED_FOR)
  }

  /** When the address changes: recent messages appear again on the new screen, older ones go. */
  async function carryOver(): Promise<void> {
    await nextTick()
    const isForHere = onlyAddress === undefined || onlyAddress === window.location.hash
    publish(isForHere ? pending : reactive(pending.filter(({ isKept }) => isKept)))
  }

  /** The recent messages are about this screen only: don't show them on the next one. */
  const showOnlyHere = () => void (onlyAddress = window.location.hash)

  function dismiss(messages: FlashMessage[], index: number): void {
    if (!(index >= 0)) return
    const [removed] = messages.splice(index, 1)
    broadcast('flash:cleanup', removed ?? false)
  }

  function sawConnection(since: number): void {
    const isOver = ({ untilOnline = Infinity }: FlashMessage) => untilOnline < since
    for (const one of shown.filter(isOver)) shown.splice(shown.indexOf(one), 1)
  }
  listen('app:online', () => sawConnection(Infinity))
  listen('request:answered', sawConnection)

  return { publish, replace, add, carryOver, showOnlyHere, dismiss }
})

const isAmong = (messages: FlashMessage[], { text }: FlashMessage) =>
  messages.some((one) => String(one.text) === String(text))

export function carryNotices(router: Router): void {
  router.afterEach((_to, _from, failure) => {
    if (!failure) void useFlashService().carryOver()
  })
}

/** Finds the text in a reply's or failure's value: a text, an error, or a record of texts. */
function wording(value: unknown): string | OwnText {
  if (value instanceof OwnText) return value
  // The browser's own errors, such as a `TypeError`, are for developers.
  if (value instanceof Error) return ['Error', 'ServiceError'].includes(value.name) ? value.message : ''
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
  const { publish, replace } = useFlashService()
  if (!level) publish()
  else if (Array.isArray(level))
    replace(level.flatMap((item) => (isFinished(item) ? [item] : build('success', item))))
  else if (levels.includes(level)) replace(build(level as FlashLevel, text, icon))
  else replace(build('success', level, icon))
}

const at = (level: FlashLevel) => (text?: unknown, icon?: string) => flash(level, text, icon)

interface Flash {
  /** Removes messages that are no longer true, even recent ones. Those from `keep` stay. */
  clear(): void
  /** Shows news that the member sees only once, such as a confirmation. Later notices don't replace it. */
  keep(level: FlashLevel, text: string | OwnText): void
  /** Removes old messages, but not a recent one. */
  (): void
  (level: FlashLevel, text: unknown, icon?: string): void
  /** A text becomes a success message. A record has its own level. */
  (messages: string | OwnText | (string | OwnText | FlashMessage)[]): void
  error(reason?: unknown, icon?: string): void
  /** Shows an error that is no longer true once the connection is back: it then goes by itself. */
  untilOnline(reason: unknown): void
  warning(text: unknown, icon?: string): void
  info(text: unknown, icon?: string): void
  success(text: unknown, icon?: string): void
}

/**
 * Shows short notices at the top of the screen. Each call replaces the notices before, except those from `keep`.
 * `reason` may be anything that a failed call returned: a text, an error, a record or a list of them.
 */
export const $flash: Flash = Object.assign(flash as Flash, {
  clear: () => useFlashService().replace([]),
  keep: (level: FlashLevel, text: string | OwnText) => flash([{ level, text, isKept: true }]),
  error: at('error'),
  untilOnline: (reason: unknown) =>
    flash(build('error', reason).map((message) => ({ ...message, untilOnline: Date.now() }))),
  warning: at('warning'),
  info: at('info'),
  success: at('success'),
})
