/*
 * Checks the small text helpers around the contact form with tables of input and expected output:
 * opening hours, phone numbers, capitals and plain ASCII.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { capitalized } from '@/components/layout/form/vAutoCapitalize'
import { hourToMST, tel } from './contactTexts'
import { isWritable, plainText } from './plainText'

afterEach(() => vi.unstubAllEnvs())

// None of these zones has daylight saving time, so the results don't depend on the date. Kolkata
// is 5.5 hours ahead, rounded down to 5: 9 + 7 + 5 = 21, which is "9 PM".
it.each([
  ['America/Phoenix', '9 AM', '5 PM'],
  ['America/Caracas', 'Noon', '8 PM'],
  ['America/Bogota', '11 AM', '7 PM'],
  ['Asia/Kolkata', '9 PM', '5 AM'],
  ['Asia/Tokyo', '1 AM', '9 AM'],
])('customer service opens in %s from %s to %s', (zone, from, to) => {
  vi.stubEnv('TZ', zone)
  expect([hourToMST(' 9:30'), hourToMST(17)]).toEqual([from, to])
})

it.each(['24', -1, 'abc', '', null])('%j is no hour', (hour) => expect(hourToMST(hour)).toBe(''))

// The country code 1 is dropped, also when written 001. Seven digits fit no pattern, so that text
// returns unchanged, with its trailing space.
it.each([
  ['555.555.0100', '(555) 555-0100'],
  ['1 555 555 0100', '(555) 555-0100'],
  ['2 555 555 0100', '2 (555) 555-0100'],
  ['353 12 555 0100', '353 (12) 555-0100'],
  ['001 12 555 0100', '(12) 555-0100'],
  ['555-0100 ', '555-0100 '],
  [undefined, ''],
])('the number %j reads "%s"', (number, shown) => expect(tel(number)).toBe(shown))

it.each([
  ["o'brien", undefined, "O'Brien"],
  ['mary-jane smith', '', 'Mary-Jane Smith'],
  ['3rd avenue', 'Words', '3rd Avenue'],
  ['renée éric', 'words', 'Renée éric'],
  ['McDONALD', 'words', 'McDONALD'],
  ['hello. world', 'sentences', 'Hello. World'],
  ['OK. then', 'sentences', 'OK. then'],
  ['ab 1', 'characters', 'AB 1'],
  ['ann', 'off', 'ann'],
])('%j is written by %j as %j', (text, mode, written) => expect(capitalized(text, mode)).toBe(written))

// A picture is dropped without complaint as long as other text remains; alone it leaves nothing to
// send.
it.each([
  ['Højgaard won 5½–4½ 👏', 'Hojgaard won 5 1/2-4 1/2', ''],
  ['“José’s” 4×4…', '"Jose\'s" 4x4...', ''],
  ['Hi, Юра', 'Hi,', 'Please use A to Z, not “Ю”'],
  ['👏', '', 'Please use letters from A to Z'],
])('the message "%s" arrives as "%s", unless the form complains: "%s"', (text, arrives, complaint) => {
  expect([plainText(text), isWritable(text)]).toEqual([arrives, complaint])
})
