/** Why a field can't be sent, in words short enough to stand beside its name; empty when it can. */

export interface Demands {
  type?: string
  required?: boolean
  /** Least and greatest number of characters. */
  min?: number
  max?: number
  /** A demand of the field's own. */
  check?: (text: string) => string
}

export function problemOf(text: string, { type, required, min = 0, max = Infinity, check }: Demands): string {
  if (!text) return required ? 'Required' : ''
  if (type === 'email' && !isEmail(text)) return 'Not an email address'
  if (text.length < min) return `At least ${min} characters`
  if (text.length > max) return `At most ${max} characters`
  return check?.(text) ?? ''
}

export const isEmail = (text: string) => /^\w[^\s@]*@(\w([\w-]*\w)?\.)+[a-z][a-z\d]+$/i.test(text)

export const fullName = (text: string) => (/\S\s+\S/.test(text) ? '' : 'First and last name')

/** A number of North America, in any of its spellings. */
export const phoneNumber = (text: string) =>
  text.length >= 10 && text.length <= 15 && /^(\+?1)?\D?\d{3}\D{0,2}\d{3}\D?\d{4}$/.test(text)
    ? ''
    : 'Not a phone number'

/** Country of a zip or postal code, by its form; nothing for what is none. */
export function countryOf(code = ''): 'US' | 'CA' | undefined {
  if (/^\d{5}(-?\d{4})?$/.test(code)) return 'US'
  return /^[a-z]\d[a-z] ?\d[a-z]\d$/i.test(code) ? 'CA' : undefined
}

export const postalCode = (text: string) => (countryOf(text) ? '' : 'Not a US or Canadian code')
