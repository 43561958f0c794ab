/*
 * Checks prices, places and phone numbers against the exact text shown, odd input included.
 */
import { expect, test } from 'vitest'
import { phone, price, state } from './formatters'

// Only an exact zero is free, so 0.001 rounds to "$0". '1.2.3' is read up to its second dot.
test.each([
  [0, 'FREE'],
  ['0.00', 'FREE'],
  ['-0', 'FREE'],
  [0.001, '$0'],
  [25, '$25'],
  [25.5, '$25.50'],
  ['1,234.50', '$1,234.50'],
  [1_000_000, '$1,000,000'],
  [9.999, '$10'],
  ['1.2.3', '$1.20'],
  [-1234.5, '-$1,234.50'],
  [' -7.25', '-$7.25'],
  ['$-5', '$5'],
  [null, ''],
  [true, ''],
  [NaN, ''],
  [' ', ''],
  ['call us', ''],
])('the price of %j reads "%s"', (amount, shown) => expect(price(amount)).toBe(shown))

test.each([
  ['NF', 'Newfoundland'],
  ['PR', 'Puerto Rico'],
  ['NL', 'NL'],
  ['nf', 'nf'],
  [undefined, ''],
])('the state %j reads "%s"', (code, name) => expect(state(code)).toBe(name))

// The seven digits of '555 0123 ' fit no grouping, so even the trailing space stays.
test.each([
  ['(201) 555-0123', '201-555-0123'],
  ['+1 201 555 0123', '1-201-555-0123'],
  [123456789012, '123 45 678-9012'],
  ['555 0123 ', '555 0123 '],
  [null, ''],
])('the number %j reads "%s"', (number, shown) => expect(phone(number)).toBe(shown))
