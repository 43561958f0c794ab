/*
 * Checks how phone numbers and expiry dates are stored, and which cards and dates are refused.
 */
import { expect, test, vi } from 'vitest'
import { phoneRule, validCreditcard, validExpiredate } from './inputRules'

test('a telephone number is kept as digits and shown in groups', () => {
  expect(phoneRule.parse(' 201.555.0123')).toBe('2015550123')
  expect(phoneRule.format('2015550123')).toBe('201-555-0123')
})

// The second number differs from the first only in its last digit, which breaks the checksum.
test.each([
  ['4111 1111 1111 1111', true],
  ['4111 1111 1111 1112', false],
  ['3782-822463-10005', true],
  ['5555555555554444', true],
  ['6011111111111117', true],
  // The checksum is right, but no accepted card begins with these digits.
  ['5610591081018250', false],
  ['411111111111', false],
])('card %s is accepted: %s', (number, taken) => {
  expect(validCreditcard.problem!(number) === '').toBe(taken)
})

// '2705' can't begin with month 27, so it is read as year and month; '1325' fits neither order and
// is kept as typed.
test.each([
  ['05/27', '0527', ''],
  ['0527', '0527', ''],
  ['2027-05', '0527', ''],
  ['202705', '0527', ''],
  ['2705', '0527', ''],
  ['02/26', '0226', ''],
  ['01/26', '0126', 'Expired'],
  ['5/27', '5/27', 'Month and year: MM/YY'],
  ['05/2027', '05/2027', 'Month and year: MM/YY'],
  ['1325', '1325', 'Month and year: MM/YY'],
  ['0027', '0027', 'Month and year: MM/YY'],
])('in February 2026 a card with %s is kept as %s: %s', (text, kept, problem) => {
  // Months count from 0, so this is February 28, 2026: a card for 02/26 is still good on its
  // month's last day.
  vi.useFakeTimers({ now: new Date(2026, 1, 28) })
  expect(validExpiredate.parse(text)).toBe(kept)
  expect(validExpiredate.problem!(text)).toBe(problem)
  vi.useRealTimers()
})
