import { expect, it } from 'vitest'
import { tradesIn } from './catalogue'
import type { Purchase } from './types'

it('counts single trades by their quantity', () => {
  const bought = [
    { id: 'T0001', quantity: 3 },
    { id: 'T0010', quantity: 1 },
  ]
  expect(tradesIn(bought as Purchase[])).toBe(13)
})
