/**
 * Finds out why a field's value can't be sent. The reasons are short, since they stand beside the field's label. An
 * empty reason means that the value is right.
 */

export interface FieldRules {
  type?: string
  required?: boolean
  /** Least number of characters. */
  min?: number
  max?: number
  /** A further check of this field. Returns the reason, or an empty text. */
  check?: (text: string) => string
}

export function problemOf(
  text: string,
  { type, required, min = 0, max = Infinity, check }: FieldRules,
): string {
  if (!text) return required ? 'Required' : ''
  if (type === 'email' && !isEmail(text)) return 'Not an email address'
  if (text.length < min) return `At least ${min} characters`
  if (text.length > max) return `At most ${max} characters`
  return check?.(text) ?? ''
}

/** Phones copy invisible marks along with names, numbers and addresses. The joiners stay, since emoji need them. */
export const withoutMarks = (text: string): string =>
  text.replace(/[\u00AD\u200B\u200E\u200F\u202A-\u202E\u2060-\u2069\uFEFF]/g, '')

export const isEmail = (text: string) => /^\w[^\s@]*@(\w([\w-]*\w)?\.)+[a-z][a-z\d]+$/i.test(text)

export const fullNameProblem = (text: string) => (/\S\s+\S/.test(text) ? '' : 'First and last name')

/** The digits of a North American number, however it is written, without the country's 1. */
export const phoneDigits = (number: unknown): string =>
  String(number ?? '')
    .replace(/\D/g, '')
    .replace(/^1(?=\d{10}$)/, '')

export const phoneNumberProblem = (text: string) =>
  phoneDigits(text).length === 10 ? '' : 'Not a phone number'

/** The country that uses this form of postal code; undefined when it isn't a postal code. */
export function countryOf(code = ''): 'US' | 'CA' | undefined {
  if (/^\d{5}([ -]?\d{4})?$/.test(code)) return 'US'
  return /^[a-z]\d[a-z][ -]?\d[a-z]\d$/i.test(code) ? 'CA' : undefined
}

export const postalCodeProblem = (text: string) => (countryOf(text) ? '' : 'Not a US or Canadian code')
