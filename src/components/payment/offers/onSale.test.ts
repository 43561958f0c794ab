import { expect, it } from 'vitest'
import type { Offer } from '@/components/payment/types'
import { fullName, onSale } from './onSale'

const offer = (name: string, price: number, more = {}) =>
  ({ id: '7', name, price, fantasybucks: 0, ...more }) as Offer

it.each([
  ['Complete for $19.95', 9.95, 0, 'Complete for [$19.95] $9.95'],
  ['Complete for $19.95', 0, 0, 'Complete for [$19.95] FREE'],
  ['Complete for $19.95', 0, 50, 'Complete for [$19.95] 50 Fantasy Bucks'],
  ['Complete for $19.95', 19.5, 0, 'Complete for $19.50'],
  ['Complete for $19.95', 19.95, 0, 'Complete for $19.95'],
  ['Complete', 9.95, 0, 'Complete'],
  ['$1,200 for <b>all</b>', 20, 0, '[$1,200] $20 for <b>all</b>'],
])('%s, now at $%s or %s bucks, reads %s', (name, price, fantasybucks, text) => {
  const { former, price: now = '', rest = '', ...before } = onSale(name, { price, fantasybucks })
  expect(`${before.name}${former ? `[${former}] ` : ''}${now}${rest}`).toBe(text)
})

it.each([
  [offer('Complete', 19.95), 'Complete for $19.95'],
  [offer('Complete', 9.95, { original: 19.95 }), 'Complete for $19.95'],
  [offer('Rada Duzedi', 0, { fantasybucks: 5000 }), 'Rada Duzedi for 5,000 Fantasy Bucks'],
  [offer('Basic', 0), 'Basic'],
  [offer('Use my pass', 0, { id: 'seasonpass' }), 'Use my pass'],
  [offer('Starter for $9.95', 9.95), 'Starter for $9.95'],
])('%j is called %s', (pack, name) => expect(fullName(pack)).toBe(name))
