import { isoDay } from '@/app/clock/calendar'
import { phoneDigits } from './fieldProblems'
import { phone as grouped } from './formatters'

/** Converts between the text in an input and the value in the form. */
export interface InputRule {
  parse(text: string): string
  /** Formats a value that the form opens with. Typed text stays. */
  format(value: string): string
  /** Reformats the text while the member types, such as digits in groups. */
  shape?(text: string): string
  problem?(text: string): string
}

const digitsOf = (text: string) => text.replace(/\D/g, '')

/** A telephone number, kept as its digits. */
export const phoneRule: InputRule = { parse: phoneDigits, format: grouped }

/** Number of a payment card, kept as its digits. No screen uses it so far: the card form has `cardRules.ts`. */
export const validCreditcard: InputRule = {
  parse: digitsOf,
  format: (value) => digitsOf(value).replace(/(.{4})(?=.)/g, '$1 '),
  problem: (text) => (isCard(digitsOf(text)) ? '' : 'Not a card number'),
}

/** The game accepts Visa, Mastercard, American Express and Discover. */
const cards = /^(4(\d{12}|\d{15})|5[0-5]\d{14}|3[47]\d{13}|(6011|622[1-9]|64[4-9]\d|65\d\d)\d{12})$/

/** The last digit of a card number is a checksum of the others. */
function isCard(digits: string): boolean {
  const sum = [...digits].reverse().reduce((total, digit, place) => {
    const value = Number(digit) * (place % 2 ? 2 : 1)
    return total + (value > 9 ? value - 9 : value)
  }, 0)
  return cards.test(digits) && sum % 10 === 0
}

/** The last month in which a card is valid. Kept as MMYY, if the text can be read. No screen uses it so far. */
export const validExpiredate: InputRule = {
  parse: (text) => expiry(text)?.join('') ?? text.trim(),
  format: (value) => expiry(value)?.join('/') ?? value,
  problem(text) {
    const [month, year] = expiry(text) ?? []
    if (!month || !year) return 'Month and year: MM/YY'
    return `20${year}-${month}` < isoDay(new Date()).slice(0, 7) ? 'Expired' : ''
  },
}

/** Month and year, two digits each, from "05/27", "0527", "2027-05" and similar texts. */
function expiry(text: string): [month: string, year: string] | undefined {
  const plain = digitsOf(text.trim().replace(/^20(\d\d)\D?([01]\d)(?!\d)/, '$2$1'))
  if (plain.length !== 4) return undefined
  let [month, year] = [plain.slice(0, 2), plain.slice(2)]
  if (Number(month) > 12 && Number(year) <= 12) [month, year] = [year, month]
  return Number(month) >= 1 && Number(month) <= 12 ? [month, year] : undefined
}
