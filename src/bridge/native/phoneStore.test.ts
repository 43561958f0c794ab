import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '../../../tests/nativeShell'
import { phoneStore } from './phoneStore'

const product = { id: 't0010', title: '10 trades', price: 24.99, currency: 'USD', priceText: '$24.99' }
const told = {
  product: 't0010',
  charge: 'GPA.1',
  receipt: 'token-1',
  quantity: 1,
  canceled: false,
  account: '00000000-0000-4000-8000-000000005001',
}
const { account, ...sold } = told
const purchase = { ...sold, member: '5001' }
const buy = vi.fn()
const finish = vi.fn()

beforeEach(() => {
  buy.mockReset().mockResolvedValue({ outcome: 'bought', purchase: told })
  finish.mockReset()
  shell.answers = {
    'Store.products': () => ({ products: [product] }),
    'Store.unfinished': () => ({ purchases: [told, { ...sold, account: '' }] }),
    'Store.buy': buy,
    'Store.finish': finish,
  }
})

it('sells for a member, and knows whose a purchase is', async () => {
  const store = phoneStore('iOS')
  const delivered = vi.fn()
  expect(await store.start(['t0010'], delivered)).toEqual([product])
  expect(await store.buy('t0010', 2, '5001')).toEqual({ outcome: 'bought', purchase })
  expect(buy).toHaveBeenCalledWith({ id: 't0010', quantity: 2, account })
  expect(await store.unfinished()).toEqual([purchase, sold])
  await shell.tell('Store.purchase', { ...told, canceled: true })
  expect(delivered).toHaveBeenCalledExactlyOnceWith({ ...purchase, canceled: true })
})

it('reads all pages of Amazon’s list, and the price from its text', async () => {
  const pages = [{ purchases: [{ ...sold, canceled: true }], hasMore: true }, { purchases: [sold] }]
  shell.answers['Store.unfinished'] = ({ next }: { next: boolean }) => pages[next ? 1 : 0]
  shell.answers['Store.products'] = () => ({
    products: [{ id: 't0010', title: '10 trades', priceText: '$24.99' }],
    sandbox: true,
  })
  const store = phoneStore('Amazon')
  expect(await store.start(['t0010'], () => {})).toEqual([{ ...product, currency: '' }])
  expect(store.sandbox!()).toBe(true)
  expect(await store.unfinished()).toEqual([{ ...sold, canceled: true }, sold])
})

it.each([
  ['2,99 €', 2.99],
  ['1,299.00', 1299],
  ['1.299,00', 1299],
  ['¥450', 450],
  ['$1,299', 1299],
])('reads the price %s', async (priceText, price) => {
  shell.answers['Store.products'] = () => ({ products: [{ id: 't0010', title: '', priceText }] })
  expect(await phoneStore('Amazon').start([], () => {})).toMatchObject([{ price }])
})

it('tells a phone without billing from a store that fails', async () => {
  const fail = (code?: string) => {
    shell.answers['Store.products'] = () => Promise.reject(Object.assign(new Error('3 No billing'), { code }))
    return phoneStore('Google').start([], () => {})
  }
  expect(await fail('UNAVAILABLE')).toBeUndefined()
  await expect(fail()).rejects.toThrow('3 No billing')
})

it.each(['waiting', 'canceled', 'owned', 'unavailable', 'failed'])(
  'a purchase can be %s',
  async (outcome) => {
    buy.mockResolvedValue({ outcome, reason: 'Why' })
    expect(await phoneStore('Google').buy('t0010')).toEqual({ outcome, reason: 'Why' })
  },
)

it('finishes again what the store refused to finish', async () => {
  const store = phoneStore('Google')
  finish.mockRejectedValueOnce(new Error('Network'))
  await expect(store.finish(purchase)).rejects.toThrow('Network')
  await store.finish(purchase)
})

it('gives up on a store that never answers, and asks it to sell nothing', async () => {
  shell.answers['Store.products'] = () => new Promise(() => {})
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const answer = phoneStore('Google').buy('t0010')
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await answer).toEqual({ outcome: 'failed', reason: 'The store does not answer.' })
  expect(buy).not.toHaveBeenCalled()
  vi.useRealTimers()
})
