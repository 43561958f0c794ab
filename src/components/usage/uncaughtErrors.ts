import { isRecord } from '@/app/readers'
import { Outdated } from '@/app/request'
import { errorPlace } from './errorTexts'

interface Uncaught {
  /** What was thrown, where the web view tells. */
  error?: unknown
  message: string
  /** Script and line. */
  place: string
  line?: number
}

/**
 * Hands over every error that nobody caught, and keeps it from the web view's own report. While one is
 * being dealt with others are left out: they may well come from dealing with it.
 */
export function catchErrors(handle: (uncaught: Uncaught) => Promise<void>): void {
  let busy = false

  async function take(uncaught: Uncaught): Promise<void> {
    if (busy) return
    busy = true
    await handle(uncaught).finally(() => (busy = false))
  }

  window.onerror = (event, address, line, _column, error) => {
    void take(describe(event, address, line, error))
    return true
  }
  window.onunhandledrejection = (event) => {
    event.preventDefault()
    if (event.reason instanceof Outdated) return
    void take({ error: event.reason ?? 'Unknown rejection', message: '', place: '' })
  }
}

function describe(event: Event | string, address?: string, line?: number, error?: Error): Uncaught {
  if (error || !isRecord(event)) return { error, message: String(event), place: errorPlace(address), line }
  const { message, msg, filename, sourceURL, lineno } = event as Record<string, unknown>
  return {
    error: event,
    message: String(message || msg || ''),
    place: errorPlace(String(filename || sourceURL || '')),
    line: Number(lineno) || undefined,
  }
}

/** For the record; '' when there is nothing to tell. */
export function uncaughtRecord({ error, message, place, line }: Uncaught): unknown {
  if (error || !message.trim()) return error || ''
  return place ? `${place}${line ? `:${line}` : ''} - ${message.trim()}` : message.trim()
}

/** For staff, on the screen. */
export function uncaughtNotice({ error, message, place, line }: Uncaught): string {
  const where = place && `${place}${line ? ` (#${line})` : ''}: `
  return `[ERROR] ${where}${message || (error as Error | undefined)?.message || '(no message)'}`
}
