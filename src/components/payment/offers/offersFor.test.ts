import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { PackageRecord } from '@/components/game/gameRecord'
import { useLoginService } from '@/components/login/LoginService'
import { totals } from '@/components/payment/money'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { OrderKind } from '@/components/payment/types'
import { installPhone } from '../../../../local/phone'
import { playAs } from '../../../../tests/playAs'
import { offersFor } from './offersFor'

async function open(phone?: Parameters<typeof installPhone>[0], state = {}) {
  if (phone) installPhone(phone, state)
  await playAs('rich', '1519', 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
}

const pack = (more = {}) => ({ package: 10, price: 22.5, ...more })
const packsFor = (kind: OrderKind, record: PackageRecord) => offersFor(kind, { trades: [record] }).packs

describe('by card', () => {
  beforeEach(() => open())

  it.each([
    [
      'the game’s price, and the list price that the product’s name tells',
      pack(),
      { price: 22.5, original: 25 },
    ],
    ['no list price for a few cents', pack({ price: 24.5 }), { price: 24.5, original: undefined }],
    ['the list price that the game tells', pack({ original: '30' }), { price: 22.5, original: 30 }],
    ['what is free, though no store knows it', { package: 5, price: '0' }, { price: 0, sku: 'T0005' }],
    ['a count with zeros before it', pack({ package: '0010' }), { sku: 'T0010', count: 10 }],
    [
      'what is paid with Fantasy Bucks',
      { package: 10, fantasybucks: 3200 },
      { price: 0, fantasybucks: 3200 },
    ],
  ])('offers %s', (_, record, offer) => {
    expect(packsFor('packs', record)).toEqual([expect.objectContaining(offer)])
  })

  it('leaves out entries that the store can’t sell, and those that were withdrawn', () => {
    expect(packsFor('packs', { package: 5, price: 12 })).toEqual([])
    expect(packsFor('packs', pack({ canceled: 'Y' }))).toEqual([])
  })
})

it('uses the store’s name, price and list price', async () => {
  await open('google')
  const [offer] = packsFor('packs', pack())
  expect(offer).toMatchObject({ name: '10 trades for $25', price: 24.99, dollars: 24.99 })
  const upgrade = { id: '100127', code: 'C', price: 20, original: 30 }
  // The server may list a package twice.
  expect(offersFor('upgrade', { packages: [upgrade, upgrade] }).packages).toEqual([
    expect.objectContaining({ id: '100127', sku: 'R100127', price: 19.99 }),
  ])
})

it('shows prices in the phone’s currency, and sends dollars to the server', async () => {
  await open('iphone', { store: { currency: 'JPY' } })
  const { single } = offersFor('packs', { trades: [{ package: 1, price: 3 }] })
  expect(totals({ trades: single, quantity: 2 })).toMatchObject({ price: 898, currency: 'JPY', dollars: 6 })
})

it.each([
  ['packs', 'google', [pack()], false],
  ['packs', 'google', [pack(), { package: 1, price: 3 }], true],
  ['trades', 'google', [pack()], true],
  ['upgrade', 'google', [pack()], true],
  ['upgrade', undefined, [{ package: 1, price: 3 }], true],
] as const)('%s on %s have a cart', async (kind, phone, trades, isCart) => {
  await open(phone)
  expect(offersFor(kind, { trades: [...trades] }).isCart).toBe(isCart)
})

it('offers an unused season pass instead of a free team', async () => {
  await open()
  const member = useLoginService().getMember()!
  const terms = {
    packages: [
      { id: '100068', code: 'B', price: 0 },
      { id: '-100048', code: 'C', price: 49.95 },
    ],
  }
  const ids = () => offersFor('team', terms).packages.map(({ id }) => id)
  expect(ids()).toEqual(['100068', '-100048'])
  member.seasonpass = true
  expect(ids()).toEqual(['seasonpass'])
  member.teams![0]!.seasonpass = true
  expect(ids()).toEqual(['100068'])
  // Without teams the member has an unused season pass again. They use it for their first team.
  member.teams = []
  expect(ids()).toEqual(['seasonpass'])
})

it.each([
  ['cheaper by card', 9.95, 'Web', 19.95],
  ['the store’s own', 9.95, 'Google', 29.95],
  ['nothing', 0, 'Google', 10],
])('a promo code makes the package %s', async (_, price, store, total) => {
  await open()
  const { packages, addons } = offersFor('team', {
    packages: [{ id: '100070', price: 19.95 }],
    addons: [{ id: 14, price: 10 }],
  })
  const promo = { code: 'SPRING10', pkgid: '100070', price, fantasybucks: 0 }
  expect(totals({ package: packages[0], addons, promo }, store).price).toBe(total)
})
