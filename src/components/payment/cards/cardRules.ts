import validator from 'card-validator'
import type { InputRule } from '@/components/layout/form/inputRules'

/** The brands of payment cards that the game accepts, with the server's codes for them. */
export const brandCodes: Partial<Record<string, string>> = {
  visa: 'VS',
  mastercard: 'MC',
  'american-express': 'AX',
  discover: 'DS',
}

const digitsOf = (text: string) => text.replace(/\D/g, '')

/** Returns the brand of a card, which its first digits tell. It may be one that the game doesn't accept. */
export const brandOf = (number: string) => validator.number(digitsOf(number)).card ?? undefined

/** Puts spaces between the digits of a card number, as they are printed on the card. */
function grouped(text: string): string {
  const digits = digitsOf(text)
  const { gaps = [4, 8, 12], lengths = [19] } = brandOf(digits) ?? {}
  return [...digits.slice(0, Math.max(...lengths))]
    .map((digit, place) => (gaps.includes(place) ? ` ${digit}` : digit))
    .join('')
}

export const cardNumber: InputRule = {
  parse: digitsOf,
  format: grouped,
  shape: grouped,
  problem: (text) => (validator.number(text).isValid ? '' : 'Not a card number'),
}

/**
 * Formats a typed expiration date as MM/YY. "5" becomes "05", since no month begins with 5. Phones may fill in a year
 * with four digits, browsers the year first: "2028-01".
 */
function slashed(text: string): string {
  const monthFirst = text.replace(/^\s*(20\d\d)-([01]\d)$/, '$2$1')
  const digits = digitsOf(monthFirst.replace(/^\s*([2-9]|1(?=\D))/, '0$1')).slice(0, 6)
  return digits.replace(/^(..)(?=.)/, '$1/')
}

/** Formats and checks the card's expiration date. The member sees MM/YY; the value is MMYY. */
export const expiration: InputRule = {
  parse(text) {
    const { month, year } = validator.expirationDate(text)
    return month && year ? month.padStart(2, '0') + year.slice(-2) : text.trim()
  },
  format: slashed,
  shape: slashed,
  problem(text) {
    if (validator.expirationDate(text).isValid) return ''
    return /^(0[1-9]|1[0-2])\/(\d\d){1,2}$/.test(text) ? 'Expired' : 'MM/YY'
  },
}

/**
 * Returns what is wrong with a card's security code, or an empty text. The brand decides whether it has three or four
 * digits.
 */
export function codeProblem(code: string, number: string): string {
  const size = brandOf(number)?.code.size ?? 3
  return validator.cvv(code, size).isValid ? '' : `${size} digits`
}
