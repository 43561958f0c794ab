const names = 'a|auth|authid|token|password2?|oldpass|answer|passhintanswer|creditcard(?:number|exp|verif)'
const field = new RegExp(`^(?:${names})$`, 'i')
const parameter = new RegExp(`(^|[^\\w-])(${names})=[^&#\\s"']*`, 'gi')
const jsonField = new RegExp(`("(?:${names})"\\s*:\\s*)(?:"(?:[^"\\\\]|\\\\.)*"|[\\w.-]+)`, 'gi')
const cardNumber = /\b[2-6]\d{3}(?:[ -]?\d{4}){2}[ -]?\d{1,7}\b/g

const MASK = '***'
const secrets = new Set<string>()

/** Masks this value in all later logs. */
export function hideInLogs(secret: string): void {
  if (secret) secrets.add(secret)
}

/** Removes tokens, passwords, security answers and card data from a text. */
export function maskedText(text: string): string {
  let masked = text
    .replace(parameter, `$1$2=${MASK}`)
    .replace(jsonField, `$1"${MASK}"`)
    .replace(cardNumber, MASK)
  for (const secret of secrets) masked = masked.replaceAll(secret, MASK)
  return masked
}

/** Masks the secrets in any value before it is logged. Copies records and never changes them. */
export function masked(value: unknown, depth = 0): unknown {
  if (typeof value === 'string') return maskedText(value)
  if (value instanceof Error) return maskedError(value)
  if (typeof value !== 'object' || value === null) return value
  // A record may contain itself, so stop at some depth.
  if (depth > 8) return '...'
  if (Array.isArray(value)) return value.map((entry) => masked(entry, depth + 1))
  if (![Object.prototype, null].includes(Object.getPrototypeOf(value))) return value
  return Object.fromEntries(
    Object.entries(value).map(([name, entry]) => [
      name,
      field.test(name) && entry ? MASK : masked(entry, depth + 1),
    ]),
  )
}

function maskedError(error: Error): Error {
  const copy = new Error(maskedText(error.message))
  copy.name = error.name
  copy.stack = maskedText(error.stack ?? '')
  return copy
}

/** Removes the query, which may contain the member's token, before an address is logged. */
export const withoutQuery = (address: string) => address.replace(/[?#].*$/s, '')
