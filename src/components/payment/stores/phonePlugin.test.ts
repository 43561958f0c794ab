import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
// Import this file first: the plug-in for the phone's store checks only once whether it runs on a phone.
import { shell } from '../../../../tests/nativeShell'
import { broadcast, forgetListeners, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { phoneStore } from '@/bridge/native/phoneStore'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { offersFor } from '@/components/payment/offers/offersFor'
import { installPhone } from '../../../../local/phone'
import { playAs } from '../../../../tests/playAs'
import { usePaymentService } from './PaymentService'

// These tests use the real plug-in for the phone's store, with a simulated phone.
vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

interface Sale {
  product: string
  charge: string
  receipt: string
  quantity: number
  canceled: boolean
  account?: string
  state: 'waiting' | 'paid' | 'finished'
}

let kind: 'google' | 'iphone'
let books: Sale[]
let next: 'bought' | 'waiting'
let isGone: boolean
let refusedFinishes: number
let notices: string[]

const open = () => books.filter(({ state, canceled }) => state === 'paid' && !canceled)
function reach(): void {
  if (isGone) throw new Error('Google Play is gone.')
}

function launch(): void {
  shell.listeners.clear()
  Object.assign(shell.answers, {
    'Store.products': ({ ids }: { ids: string[] }) => {
      reach()
      const products = ids
        .filter((id) => /t0010$/i.test(id))
        .map((id) => ({ id, title: '10 trades for $25', price: 24.99, currency: 'USD', priceText: '$24.99' }))
      return { products }
    },
    'Store.unfinished': () => {
      reach()
      return { purchases: open().map(({ state: _, ...sale }) => sale) }
    },
    'Store.buy': ({ id, account }: { id: string; account: string }) => {
      reach()
      if (kind === 'google' && books.some(({ state }) => state !== 'finished')) return { outcome: 'owned' }
      const charge = `${kind}-${Date.now()}-${books.length}`
      const sale = { product: id, charge, receipt: charge, quantity: 1, canceled: false, account }
      books.push({ ...sale, state: next === 'waiting' ? 'waiting' : 'paid' })
      return next === 'waiting' ? { outcome: next } : { outcome: next, purchase: sale }
    },
    'Store.finish': ({ charge }: { charge: string }) => {
      reach()
      if (refusedFinishes-- > 0) throw new Error('Network connection is down')
      for (const sale of books) if (sale.charge === charge) sale.state = 'finished'
    },
  })
}

const billing = () => phoneStore(kind === 'google' ? 'Google' : 'iOS')

async function start(phone: typeof kind): Promise<void> {
  kind = phone
  launch()
  installPhone(kind).bridge.billing = billing()
  await playAs('rich', '1519', 'trading')
  await ready()
}

async function ready(): Promise<void> {
  listen('flash:message', (list) => void notices.push(...list.map((one) => (one as { text: string }).text)))
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
}

async function restart(): Promise<void> {
  broadcast('app:paused')
  forgetListeners()
  setActivePinia(createPinia())
  launch()
  installPhone(kind).bridge.billing = billing()
  await useGameService().load()
  await useLoginService().login({ email: 'rich@example.com', password: 'birdie18' })
  await ready()
}

const trades = () => useLoginService().getMember()!.trades
function buy() {
  const { trades } = useGameService().getDetails().registration!
  const choice = { trades: offersFor('packs', { trades }).packs[0] }
  return useCheckoutService().pay({
    kind: 'packs',
    team: useLoginService().getSelectedTeam(),
    choice: () => choice,
    store: billing().store,
  })
}

beforeEach(() => {
  books = []
  next = 'bought'
  isGone = false
  refusedFinishes = 0
  notices = []
  vi.mocked(ask).mockResolvedValue('cancel' as never)
})

it.each(['iphone', 'google'] as const)(
  '%s: what was approved while the app was closed is delivered',
  async (phone) => {
    await start(phone)
    next = 'waiting'
    expect((await buy()).done).toBe(false)
    books[0]!.state = 'paid'
    await restart()
    await vi.waitFor(() => expect([books[0]!.state, trades()]).toEqual(['finished', 30]))
  },
)

it('an order ends if the store disappears, and works again when the store is back', async () => {
  await start('google')
  isGone = true
  expect((await buy()).done).toBe(false)
  isGone = false
  expect((await buy()).done).toBe(true)
})

it('a purchase that couldn’t be finished is finished before the same pack is sold again', async () => {
  await start('google')
  refusedFinishes = 1
  expect((await buy()).done).toBe(true)
  await vi.waitFor(() => expect(refusedFinishes).toBe(0))
  expect((await buy()).done).toBe(true)
  expect([books.length, trades()]).toEqual([2, 40])
})

it('a refunded purchase doesn’t prevent a new one', async () => {
  await start('iphone')
  next = 'waiting'
  await buy()
  books[0]!.state = 'paid'
  books[0]!.canceled = true
  const { state: _, ...sale } = books[0]!
  await shell.tell('Store.purchase', sale)
  next = 'bought'
  vi.mocked(ask).mockResolvedValue('again' as never)
  expect((await buy()).done).toBe(true)
  expect([books.length, trades()]).toEqual([2, 30])
})
