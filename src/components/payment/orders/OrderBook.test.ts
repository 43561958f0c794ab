import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import type { OpenOrder } from './openOrder'
import { useOrderBook } from './OrderBook'

function openTab() {
  setActivePinia(createPinia())
  return useOrderBook()
}

it('keeps the unfinished orders of another tab', () => {
  const [first, second] = [openTab(), openTab()]
  const order: OpenOrder = { kind: 'packs', items: [], fields: {}, fantasybucks: 0, sent: 1 }
  first.write({ ...order, transaction: '1' })
  second.write({ ...order, transaction: '2' })
  expect(
    openTab()
      .openOrders(order)
      .map(({ transaction }) => transaction),
  ).toEqual(['1', '2'])
})
