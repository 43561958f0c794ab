import { expect, it, vi } from 'vitest'
import { ask } from '@/components/layout/popup'
import type { Offer } from '@/components/payment/types'
import { confirmOrder } from './questions'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn() }))

it.each([
  ['paid for', 19.95, 0, true, undefined],
  ['free', 0, 0, true, 'Are you sure you want to sign up a FREE team?'],
  ['for Fantasy Bucks', 0, 5000, true, 'Are you sure you want to sign up a team for 5,000 Fantasy Bucks?'],
  ['free, with a button of its own', 0, 0, false, undefined],
])('the question after a tap on a package that is %s', async (_, price, fantasybucks, direct, text) => {
  const entry = { id: '7', name: 'Entry', price, dollars: price, fantasybucks } as Offer
  await confirmOrder({ kind: 'team', choice: { package: entry }, store: 'Web', direct })
  expect(vi.mocked(ask).mock.lastCall?.[0].text).toBe(text)
  vi.mocked(ask).mockClear()
})
