/*
 * Checks that an appended price is cut off, while a name starting with "for" stays whole.
 */
import { expect, it } from 'vitest'
import { noprice } from './noprice'

it.each([
  [' Annual Season Pass for $49.95', 'Annual Season Pass'],
  ['Annual Season Pass', 'Annual Season Pass'],
  ['for $5', 'for $5'],
  [' ', ''],
  [undefined, ''],
])('%j is named %j', (name, shown) => {
  expect(noprice(name)).toBe(shown)
})
