import { expect, it, vi } from 'vitest'
import { brandOf, cardNumber, codeProblem, expiration } from './cardRules'

it.each([
  ['4111111111111111', '4111 1111 1111 1111', 'visa', true],
  ['4111111111111112', '4111 1111 1111 1112', 'visa', false],
  ['378282246310005', '3782 822463 10005', 'american-express', true],
  ['41', '41', 'visa', false],
])('card number %s is shown as %s', (typed, shown, brand, valid) => {
  expect(cardNumber.shape!(typed)).toBe(shown)
  expect(brandOf(shown)?.type).toBe(brand)
  expect(cardNumber.problem!(shown) === '').toBe(valid)
})

it.each([
  ['5', '05', '05', 'MM/YY'],
  ['0527', '05/27', '0527', ''],
  ['5/27', '05/27', '0527', ''],
  ['1/27', '01/27', '0127', ''],
  ['12/2027', '12/2027', '1227', ''],
  ['2028-01', '01/2028', '0128', ''],
  ['0226', '02/26', '0226', ''],
  ['0126', '01/26', '0126', 'Expired'],
  ['1327', '13/27', '13/27', 'MM/YY'],
])('an expiration typed as %s in February 2026 becomes %s', (typed, shown, kept, problem) => {
  vi.useFakeTimers({ now: new Date(2026, 1, 28) })
  expect(expiration.shape!(typed)).toBe(shown)
  expect(expiration.parse(shown)).toBe(kept)
  expect(expiration.problem!(shown)).toBe(problem)
  vi.useRealTimers()
})

it('knows how many digits the security code of a brand has', () => {
  expect(codeProblem('123', '4111111111111111')).toBe('')
  expect(codeProblem('123', '378282246310005')).toBe('4 digits')
})
