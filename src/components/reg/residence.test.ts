import { expect, it } from 'vitest'
import { isBarred } from './residence'

const terms = { blocked: ['AZ'], restricted: 'WA, NV', country: ['GB'] }

it.each([
  [{ state: 'TX', country: 'US' }, 'H', false],
  [{ state: 'AZ', country: 'US' }, undefined, true],
  [{ state: 'AZ' }, 'B', true],
  [{ state: 'NV', country: 'US' }, 'M', true],
  [{ state: 'NV', country: 'US' }, 'C', false],
  [{ state: 'NV', country: 'US' }, undefined, false],
  [{ state: 'AZ', country: 'GB' }, 'C', false],
  [{ state: 'BE', country: 'DE' }, undefined, true],
  [{}, 'H', false],
])('residents of %j are barred from packages of code %s: %s', (place, code, answer) => {
  expect(isBarred(terms, place, code ? { code } : undefined)).toBe(answer)
})
