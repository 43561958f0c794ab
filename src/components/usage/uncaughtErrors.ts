import { isRecord } from '@/app/readers'
import { Outdated } from '@/app/request'
import { errorPlace } from './errorTexts'

interface Uncaught {
  /** The thrown value, if the web view provides it. */
  error?: unknown
  message: string
  /** Name of the script. */
  place: string
  line?: number
}

/**
 * Passes every uncaught error to `handle`. While one is being handled, others are dropped, since the handling itself
 * may cause them.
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

/** The error as a usage record; empty when the error has no text. */
export function uncaughtRecord({ error, message, place, line }: Uncaught): unknown {
  if (error || !message.trim()) return error || ''
  return place ? `${place}${line ? `:${line}` : ''} - ${message.trim()}` : message.trim()
}

/** The error as a text that staff see on the screen. */
export function uncaughtNotice({ error, message, place, line }: Uncaught): string {
  const where = place && `${place}${line ? ` (#${line})` : ''}: `
  return `[ERROR] ${where}${message || (error as Error | undefined)?.message || '(no message)'}`
}
