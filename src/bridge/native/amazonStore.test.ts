import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '../../../tests/nativeShell'
import { amazonStore, priceIn } from './amazonStore'

const sku = 'com.qorvanta.golf.razevivez.T0010'
const receipt = { sku, receiptId: 'r'.repeat(40), purchaseDate: 1780000000000 }
const user = { amazonUserData: { userId: 'account' } }
const tell = (event: string, requestId: string, answer: object) =>
  shell.tell(`AmazonBilling.${event}`, { requestId, ...user, ...answer })

beforeEach(() => {
  const pages = [
    { receipts: [{ ...receipt, cancelDate: 1 }], hasMore: true },
    { receipts: [receipt], hasMore: false },
  ]
  shell.answers = {
    'AmazonBilling.start': () => ({ status: 'SUCCESSFUL', mode: 'SANDBOX' }),
    'AmazonBilling.getProductData': () => {
      void tell('productData', 'p', {
        productDataMap: { [sku]: { sku, title: '10 trades', price: '$24.99' } },
      })
      return { requestId: 'p' }
    },
    'AmazonBilling.getPurchaseUpdates': ({ reset }: { reset: boolean }) => {
      void tell('purchaseUpdates', 'u', pages[reset ? 0 : 1]!)
      return { requestId: 'u' }
    },
  }
})

async function start() {
  const store = amazonStore()
  await store.start([sku], () => {})
  return store
}

it('takes the answer to its own request, also when that comes first', async () => {
  const store = await start()
  expect(store.sandbox!()).toBe(true)
  shell.answers['AmazonBilling.purchase'] = async () => {
    await tell('purchase', 'earlier', { status: 'FAILED' })
    await tell('purchase', 'ours', { status: 'SUCCESSFUL', purchaseReceipt: receipt })
    return { requestId: 'ours' }
  }
  expect(await store.buy(sku)).toMatchObject({
    outcome: 'bought',
    purchase: { charge: `1780000000000-${receipt.receiptId}`, receipt: `account|${receipt.receiptId}` },
  })
})

it('reads all pages of what is unfinished, and reports it fulfilled by its receipt', async () => {
  const store = await start()
  const [canceled, paid] = await store.unfinished()
  expect([canceled!.canceled, paid!.canceled]).toEqual([true, false])
  const fulfilled = (shell.answers['AmazonBilling.notifyFulfillment'] = vi.fn())
  await store.finish(paid!)
  expect(fulfilled).toHaveBeenCalledWith({ receiptId: receipt.receiptId, fulfillmentResult: 'FULFILLED' })
})

it.each([
  ['$24.99', 24.99],
  ['2,99 €', 2.99],
  ['1,299.00', 1299],
  ['1.299,00', 1299],
  ['¥450', 450],
  ['$1,299', 1299],
])('reads the price %s', (text, price) => expect(priceIn(text)).toBe(price))
