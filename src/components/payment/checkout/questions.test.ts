import { expect, it, vi } from 'vitest'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { bucksPacks } from '@/components/payment/offers/offersFor'
import type { Choice, Offer } from '@/components/payment/types'
import { cardQuestionText, confirmOrder } from './questions'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn() }))

it.each([
  ['paid for', 19.95, 0, true, undefined],
  ['free', 0, 0, true, 'Are you sure you want to sign up a FREE team?'],
  ['for Fantasy Bucks', 0, 5000, true, 'Are you sure you want to sign up a team for 5,000 Fantasy Bucks?'],
  ['free, with a button of its own', 0, 0, false, undefined],
])('the question after a tap on a package that is %s', async (_, price, fantasybucks, direct, text) => {
  const entry = { id: '7', name: 'Entry', price, dollars: price, fantasybucks } as Offer
  await confirmOrder({ kind: 'team', wanted: { package: entry }, store: 'Web', direct })
  expect(vi.mocked(ask).mock.lastCall?.[0].text).toBe(text)
  vi.mocked(ask).mockClear()
})

it.each([
  ['three trades', 3, undefined, true],
  ['four trades', 4, undefined, false],
  ['three trades in the playoffs', 3, { PERIOD: 20, playoffs: 2 }, false],
])(
  'the app asks before a certificate pays for few trades, except in the playoffs: %s',
  async (_, count, trading, asks) => {
    vi.mocked(ask).mockClear().mockResolvedValue('cancel')
    Object.assign(useGameService().getDetails(), { trading })
    const trades = Array.from({ length: count }, () => 'Pick up "Enzo Padgrove"')
    const goesOn = await confirmOrder({ kind: 'trades', wanted: { means: 'tradecert' }, trades })
    expect([vi.mocked(ask).mock.calls.length, goesOn]).toEqual(asks ? [1, false] : [0, true])
  },
)

it('the question before a tap spends Fantasy Bucks names the trades and their price', async () => {
  await confirmOrder({ kind: 'packs', wanted: { trades: bucksPacks[1] }, direct: true })
  expect(vi.mocked(ask).mock.lastCall?.[0].text).toBe(
    'Are you sure you want to purchase\n20 trades for 6,000 Fantasy Bucks?',
  )
})

const offer = (price: number, count?: number) => ({ price, dollars: price, fantasybucks: 0, count }) as Offer
const [single, pack] = [offer(3, 1), offer(25, 10)]

it.each<[string, Choice, string[]?]>([
  ['purchase 1 trade with your credit card?\n\nTotal: $3', { trades: single }],
  ['purchase 3 trades with your credit card?\n\nTotal: $9', { trades: single, quantity: 3 }],
  [
    'purchase 10 trades with your credit card and make the following trades?\n\n• "Pike" for "Marsh"\n\nTotal: $25',
    { trades: pack, quantity: 3 },
    ['"Pike" for "Marsh"'],
  ],
  ['upgrade this team with your credit card?\n\nTotal: $35', { trades: pack, addons: [offer(10)] }],
])('before a card is charged, the app asks: %s', (text, wanted, trades) => {
  expect(cardQuestionText({ kind: 'upgrade', wanted, trades })).toBe(`Are you sure you want to ${text}`)
})
