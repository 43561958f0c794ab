import { expect, it } from 'vitest'
import type { Choice, Offer } from '@/components/payment/types'
import { choiceFields } from './orderRequest'

it.each([
  ['the chosen package', '100127', '10.00', 'half'],
  ['another package', '100070', '20.00', undefined],
])('an order contains the promo code for %s', (_, pkgid, price, promocode) => {
  const offer = { id: '100127', name: 'Upgrade', price: 20, dollars: 20, fantasybucks: 0 } as Offer
  const choice: Choice = { package: offer, promo: { code: 'half', pkgid, price: 10, fantasybucks: 0 } }
  expect(choiceFields('upgrade', choice, 'Web')).toMatchObject({ price, promocode })
})
