import { maskedText } from '@/app/masking'

/** Folder of the live update that the page was loaded from. */
const release = /^file:.*?\/\d\d\.\d\d\.\d\d\//

/** What to record of anything that was thrown; '' when it says nothing. */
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

/** Where in the app an error happened: the part of the script's address that tells something. */
export function errorPlace(address = ''): string {
  return address
    .trim()
    .replace(release, '')
    .replace(/^.*www\//, '')
    .replace(/^.*\/(components|lib|js)\//, '$1/')
    .replace(/^.*#/, '')
}
