import { masked } from './masking'

type Level = 'debug' | 'info' | 'warn' | 'error'
type Logger = Record<Level, (...parts: unknown[]) => void>

let debugging = false

/** Debug lines are written only while this is on. */
export function logDebugLines(on: boolean): void {
  debugging = on
}

/** The log of one class. What must stay secret is masked here, so callers may log whole records. */
export function logger(name: string): Logger {
  const write =
    (level: Level) =>
    (...parts: unknown[]) => {
      if (level === 'debug' && !debugging) return
      const line = [prefix(name, callingLine(new Error().stack)), ...parts.map((part) => masked(part))]
      if (level === 'debug') console.debug('%c%s', 'color: grey', ...joined(line))
      else console[level](...joined(line))
    }
  return { debug: write('debug'), info: write('info'), warn: write('warn'), error: write('error') }
}

function prefix(name: string, line: string | undefined): string {
  const title = name.trim()
  if (!title) return ''
  return line ? `[${title}:${line}] ` : `[${title}] `
}

/** The stack's first position is the logger's own, the second its caller's. */
function callingLine(stack = ''): string | undefined {
  const positions = stack.split('\n').flatMap((frame) => /:(\d+):\d+\)?$/.exec(frame)?.[1] ?? [])
  return positions[1]
}

/** The prefix and the first text as one, so that the console colours and searches them together. */
function joined([prefix, first, ...rest]: unknown[]): unknown[] {
  return typeof first === 'string' ? [`${prefix}${first}`, ...rest] : [prefix, first, ...rest]
}
