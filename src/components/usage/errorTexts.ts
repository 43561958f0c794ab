import { maskedText } from '@/app/masking'

/** The folder of a page update, which is part of the script's address. */
const release = /^file:.*?\/\d\d\.\d\d\.\d\d\//

/** The text to record for anything that was thrown; empty when it says nothing. */
export function errorRecord(error: unknown): string {
  const text = textOf(error)
    .trim()
    .replace(/\s*\n.*$/s, '')
    .replace(/^.*Uncaught Error:\s+/, '')
    .replace(release, '')
    .replace(/^\s*\S*?\/www\//, '')
    .replace(/^\s*\S*?\/(components|lib|js)\//, '$1/')
    .replace(/^\s*(-\s*)?/, '')
  const safe = maskedText(text).trim()
  return safe.length > 150 ? `${safe.slice(0, 147)}...` : safe
}

function textOf(error: unknown): string {
  if (error === undefined || error === null || error === false) return ''
  if (typeof error === 'string') return error
  const { message, msg, stack } = error as Record<string, unknown>
  return String(message || msg || stack || error)
}

/** Where in the app an error happened, shortened from the script's address. */
export function errorPlace(address = ''): string {
  return address
    .trim()
    .replace(release, '')
    .replace(/^.*www\//, '')
    .replace(/^.*\/(components|lib|js)\//, '$1/')
    .replace(/^.*#/, '')
}
