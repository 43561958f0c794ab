import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '../../../tests/nativeShell'
import { appStore } from './appStore'

const pack = 'com.qorvanta.golf.razevivez.T0010'
const signed = (facts: object) => `x.${btoa(JSON.stringify(facts))}.y`
const tell = (state: string, more: object = {}) =>
  shell.tell('PurchasePlugin.transactionUpdated', {
    state: `PaymentTransactionState${state}`,
    productId: pack,
    transactionIdentifier: '2000',
    quantity: 2,
    jwsRepresentation: signed({}),
    ...more,
  })
const purchase = { product: pack, charge: '2000', receipt: '2000', quantity: 2, canceled: false }

/** What happens while the store's sheet is open. */
let sheet: () => Promise<void>

beforeEach(() => {
  const kept = new Map<string, string>()
  sheet = () => tell('Purchased')
  shell.answers = {
    'Preferences.get': ({ key }: { key: string }) => ({ value: kept.get(key) ?? null }),
    'Preferences.set': ({ key, value }: { key: string; value: string }) => void kept.set(key, value),
    'PurchasePlugin.init': () => {},
    'PurchasePlugin.canMakePayments': () => ({ canMakePayments: true }),
    'PurchasePlugin.load': () => ({
      validProducts: [
        { id: pack, title: '10 trades', price: '24,99 €', priceMicros: 24990000, currency: 'EUR' },
      ],
    }),
    'PurchasePlugin.purchase': () => sheet(),
    'PurchasePlugin.finish': () => {},
  }
})

async function start() {
  const delivered = vi.fn()
  const store = appStore()
  const products = await store.start([pack], delivered)
  return { store, delivered, products }
}

it('knows a purchase until it is finished, over restarts', async () => {
  const { store, products } = await start()
  expect(products).toEqual([
    { id: pack, title: '10 trades', price: 24.99, currency: 'EUR', priceText: '24,99 €' },
  ])
  expect(await store.buy(pack, 2)).toEqual({ outcome: 'bought', purchase })

  const next = await start()
  expect(await next.store.unfinished()).toEqual([purchase])
  await next.store.finish(purchase)
  expect(await (await start()).store.unfinished()).toEqual([])
})

it.each([
  ['canceled', () => tell('Failed', { errorCode: 6777006, errorText: 'Payment cancelled' })],
  ['waiting', () => tell('Deferred')],
  ['unavailable', () => Promise.reject(new Error(`Product not loaded: ${pack}`))],
  ['failed', () => Promise.reject(new Error('Purchase failed: No connection'))],
])('a purchase can be %s', async (outcome, happens) => {
  const { store } = await start()
  sheet = happens
  expect(await store.buy(pack)).toMatchObject({ outcome })
  expect(await store.unfinished()).toEqual([])
})

it('delivers what is approved later, and tells when money went back', async () => {
  const { store, delivered } = await start()
  await tell('Purchased')
  expect(delivered).toHaveBeenLastCalledWith(purchase)
  expect(await store.unfinished()).toEqual([purchase])
  await tell('Purchased', { jwsRepresentation: signed({ revocationDate: 1780000000000 }) })
  expect(delivered).toHaveBeenLastCalledWith({ ...purchase, canceled: true })
  expect(await store.unfinished()).toEqual([])
})
