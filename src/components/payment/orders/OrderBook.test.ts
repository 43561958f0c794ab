import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import type { OpenOrder } from './openOrder'
import { useOrderBook } from './OrderBook'

function openTab() {
  setActivePinia(createPinia())
  return useOrderBook()
}

const order: OpenOrder = { kind: 'packs', items: [], fields: {}, fantasybucks: 0, sent: 1 }

it('still knows its own order after another tab has settled it, so that the same tap again costs nothing', () => {
  const first = openTab()
  first.write(order)
  const second = openTab()
  second.close(order)
  window.dispatchEvent(new StorageEvent('storage'))
  expect([first.openOrders(order), second.openOrders(order)]).toEqual([[order], []])
  first.close(order)
  expect(first.openOrders(order)).toEqual([])
})

it('keeps the unfinished orders of another tab', () => {
  const [first, second] = [openTab(), openTab()]
  first.write({ ...order, transaction: '1' })
  second.write({ ...order, transaction: '2' })
  expect(
    openTab()
      .openOrders(order)
      .map(({ transaction }) => transaction),
  ).toEqual(['1', '2'])
})
