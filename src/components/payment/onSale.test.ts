import { expect, it } from 'vitest'
import { onSale } from './onSale'

const promo = (price: number, pkgid = '7') => ({ code: 'X', pkgid, price, fantasybucks: 0 })

it.each([
  ['Complete for $19.95', promo(9.95), 'Complete for [$19.95] $9.95'],
  ['Complete for $19.95', promo(0), 'Complete for [$19.95] FREE'],
  ['Complete for $19.95', promo(19.5), 'Complete for $19.50'],
  ['Complete for $19.95', promo(5, '8'), 'Complete for $19.95'],
  ['Complete', promo(9.95), 'Complete'],
  ['$1,200 for <b>all</b>', promo(20), '[$1,200] $20 for <b>all</b>'],
])('%s with %j reads %s', (name, code, text) => {
  const { former, price = '', rest = '', ...before } = onSale({ id: '7', name, price: 19.95 }, code)
  expect(`${before.name}${former ? `[${former}] ` : ''}${price}${rest}`).toBe(text)
})
