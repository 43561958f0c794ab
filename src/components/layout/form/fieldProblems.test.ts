/*
 * Runs the checks for emails, phone numbers and postal codes over valid spellings and near misses.
 */
import { expect, it } from 'vitest'
import { countryOf, isEmail, phoneNumberProblem } from './fieldProblems'

// A truthy result means accepted: `countryOf` fits as it is, while `phoneNumberProblem` is negated
// because its empty text means right.
it.each<[string, (text: string) => unknown, string[], string[]]>([
  [
    'email addresses',
    isEmail,
    ["o'neil@example.com", 'anna+golf@example.com', 'a.b-c@mail.my-club.co.uk', 'x@y2.org'],
    ['anna', 'anna@example', 'anna golf@example.com', '@example.com', 'a@b@example.com', 'anna@-x.com'],
  ],
  [
    'phone numbers',
    (text) => !phoneNumberProblem(text),
    ['5551234567', '555.123.4567', '+1 (555) 123-4567', '\u202a555 123 4567\u202c'],
    ['555 1234', '5551234567890123', 'call me maybe'],
  ],
  [
    'postal codes',
    countryOf,
    ['80202', '80202-1234', '80202 1234', 'K1A-0B1', 'k1a0b1'],
    ['8020', 'SW1A 1AA', '802021'],
  ],
])('accepts %s as people write them, and refuses others', (_, accepts, valid, wrong) => {
  // Compares the texts themselves, so a failure names those judged wrongly.
  expect([valid, wrong].map((texts) => texts.filter(accepts))).toEqual([valid, []])
})
