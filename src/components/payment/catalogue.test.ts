import { expect, it } from 'vitest'
import { products } from '../../../local/service/data/catalogue'
import { catalogue, tradesIn } from './catalogue'
import type { Purchase } from './types'

it('counts single trades as often as they were bought', () => {
  const bought = [
    { id: 'T0001', quantity: 3 },
    { id: 'T0010', quantity: 1 },
  ]
  expect(tradesIn(bought as Purchase[])).toBe(13)
})

it('has the same list prices as the game', () => {
  const prices = new Map(products.map(({ sku, price }) => [sku, price]))
  expect(catalogue().map(({ id, original }) => [id, original])).toEqual(
    catalogue().map(({ id }) => [id, prices.get(id)]),
  )
})
