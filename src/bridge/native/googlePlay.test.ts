import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '../../../tests/nativeShell'
import { googlePlay } from './googlePlay'

const price = { formatted_price: '$24.99', price_amount_micros: 24990000, price_currency_code: 'USD' }
const sold = (number: number, state = 1) => ({
  productIds: ['t0010'],
  orderId: `GPA.${number}`,
  purchaseToken: `token-${number}`,
  quantity: 1,
  getPurchaseState: state,
})
const purchase = (number: number) => ({
  product: 't0010',
  charge: `GPA.${number}`,
  receipt: `token-${number}`,
  quantity: 1,
  canceled: false,
})

/** What Google Play holds for this account. */
let owned: ReturnType<typeof sold>[]
/** What happens while its dialog is open. */
let dialog: () => Promise<void>
const consume = vi.fn()
const tell = (event: string, ...purchases: object[]) => shell.tell(`PurchasePlugin.${event}`, { purchases })

beforeEach(() => {
  owned = []
  dialog = () => tell('purchasesUpdated', sold(1))
  consume.mockReset()
  shell.answers = {
    'PurchasePlugin.init': () => {},
    'PurchasePlugin.getAvailableProducts': () => ({
      products: [
        { productId: 't0010', title: '10 trades', ...price },
        { productId: 't0020', title: '20 trades', offers: [{ ...price, offer_token: 'sale' }] },
      ],
    }),
    'PurchasePlugin.buy': () => dialog(),
    'PurchasePlugin.getPurchases': () => void tell('setPurchases', ...owned),
    'PurchasePlugin.consumePurchase': consume,
  }
})

async function start() {
  const delivered = vi.fn()
  const store = googlePlay()
  const products = await store.start(['t0010', 't0020'], delivered)
  return { store, delivered, products }
}

it('sells at the price that it shows, on sale too', async () => {
  const { store, products, delivered } = await start()
  const shown = { price: 24.99, currency: 'USD', priceText: '$24.99' }
  expect(products).toEqual([
    { id: 't0010', title: '10 trades', ...shown },
    { id: 't0020', title: '20 trades', ...shown },
  ])
  expect(await store.buy('t0010')).toEqual({ outcome: 'bought', purchase: purchase(1) })
  const buy = (shell.answers['PurchasePlugin.buy'] = vi.fn())
  await store.buy('t0020')
  expect(buy).toHaveBeenCalledWith({ productId: 't0020', additionalData: { offerToken: 'sale' } })
  expect(delivered).not.toHaveBeenCalled()
})

it.each([
  ['USER_CANCELED', 'canceled'],
  ['launchBillingFlow failed: ITEM_ALREADY_OWNED: Failure to purchase', 'owned'],
  ['ITEM_UNAVAILABLE: Requested product is not available for purchase', 'unavailable'],
  ['Product not registered: t0010', 'unavailable'],
  ['SERVICE_UNAVAILABLE: Network connection is down', 'failed'],
])('"%s" is %s', async (reason, outcome) => {
  const { store } = await start()
  dialog = () => Promise.reject(new Error(reason))
  expect(await store.buy('t0010')).toEqual({ outcome, reason })
})

it('a purchase that waits is delivered when it is approved, not before', async () => {
  const { store, delivered } = await start()
  dialog = () => tell('purchasesUpdated', sold(1, 2))
  expect(await store.buy('t0010')).toEqual({ outcome: 'waiting' })
  owned = [sold(1, 2)]
  expect(await store.unfinished()).toEqual([])
  await tell('purchasesUpdated', sold(1))
  expect(delivered).toHaveBeenCalledExactlyOnceWith(purchase(1))
})

it('an approval that comes while another purchase is made is no answer to that one', async () => {
  const { store, delivered } = await start()
  const other = { ...sold(7), productIds: ['a0014'] }
  dialog = () => tell('purchasesUpdated', other, sold(2))
  expect(await store.buy('t0010')).toMatchObject({ purchase: purchase(2) })
  expect(delivered).toHaveBeenCalledExactlyOnceWith({ ...purchase(7), product: 'a0014' })
})

it('tells a refused finish from one whose answer was lost', async () => {
  const { store } = await start()
  owned = [sold(1), sold(2)]
  const [first, second] = await store.unfinished()
  consume.mockRejectedValue(new Error('No answer'))
  await expect(store.finish(first!)).rejects.toThrow('No answer')
  owned = [sold(1)]
  await store.finish(second!)
})

it('gives up on a store that never answers', async () => {
  const { store } = await start()
  shell.answers['PurchasePlugin.getPurchases'] = () => {}
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const asked = expect(store.unfinished()).rejects.toThrow('The store does not answer.')
  await new Promise((resolve) => setImmediate(resolve))
  vi.advanceTimersByTime(30_000)
  await asked
  vi.useRealTimers()
})
