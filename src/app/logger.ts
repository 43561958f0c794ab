import { masked } from './masking'

type Level = 'debug' | 'info' | 'warn' | 'error'
type Logger = Record<Level, (...parts: unknown[]) => void>

let debugging = false

/** Debug lines are written only while this is on. */
export function logDebugLines(on: boolean): void {
  debugging = on
}

/** A log with the name of one module. It masks secrets, so callers may log whole records. */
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

/** Line 1 of the stack is the logger, line 2 the code that called it. */
function callingLine(stack = ''): string | undefined {
  const positions = stack.split('\n').flatMap((frame) => /:(\d+):\d+\)?$/.exec(frame)?.[1] ?? [])
  return positions[1]
}

/** Joins prefix and first text, so that the console colors and searches them as one. */
function joined([prefix, first, ...rest]: unknown[]): unknown[] {
  return typeof first === 'string' ? [`${prefix}${first}`, ...rest] : [prefix, first, ...rest]
}
