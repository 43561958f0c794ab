import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { broadcast, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { installPhone, type PhoneKind } from '../../../../local/phone'
import { playAs } from '../../../../tests/playAs'
import { usePaymentService } from './PaymentService'

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 10) }))
afterEach(() => void vi.useRealTimers())

async function open(kind?: PhoneKind, store = {}) {
  const phone = kind && installPhone(kind, { store })
  await playAs('rich', '1519', 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  return { phone, payment: usePaymentService() }
}

const later = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)

it.each([
  ['in a browser', undefined, {}, ['Web'], true],
  ['on a phone whose store sells', 'google', {}, ['Google'], 'Google'],
  ['on a phone without a store of its own', 'samsung', {}, ['Web'], true],
  ['where the store can’t be reached', 'google', { reachable: false }, ['Web'], true],
  ['where it has nothing to sell', 'google', { sells: false }, [], false],
] as const)('pays %s', async (_, kind, store, ways, available) => {
  const { payment } = await open(kind, store)
  const told = vi.fn()
  listen('event:payment', told)
  const [first, second] = [payment.init(), payment.init()]
  expect(payment.isInitialized()).toBe(true)
  await Promise.allSettled([first, second])
  expect([payment.getAvailable(), payment.isAvailable()]).toEqual([ways, available])
  expect(told).toHaveBeenCalled()
})

it('asks the App Store three times, half a minute apart, and takes no card in its place', async () => {
  const { phone, payment } = await open('iphone', { reachable: false })
  for (let start = 1; start <= 3; start++) {
    expect(payment.isInitialized()).toBe(false)
    await expect(payment.init()).rejects.toThrow()
    expect([payment.isInitialized(), payment.isAvailable()]).toEqual([true, false])
    later(31)
  }
  phone!.store.reachable(true)
  expect(await payment.init()).toBe(true)
  expect(payment.isAvailable()).toBe(false)
})

it('starts once there is a connection', async () => {
  const { phone, payment } = await open('google')
  phone!.online(false)
  await expect(payment.init()).rejects.toThrow('Not connected.')
  phone!.online(true)
  await vi.waitFor(() => expect(payment.isAvailable()).toBe('Google'))
})

it('sells what the store has, and of packages what the game offers', async () => {
  const { payment } = await open('google')
  expect(payment.getProduct(' r100070 ')!.price).toBeUndefined()
  await payment.init()
  expect(payment.getProduct('T0010')).toMatchObject({ price: 24.99, productId: 't0010' })
  const { registration } = useGameService().getDetails()
  registration!.packages = registration!.packages!.filter(({ id }) => id !== '100069')
  broadcast('event:game')
  expect(payment.getProduct('R100069')).toBeUndefined()
  expect(payment.getProduct('R100069', false)).toMatchObject({ canceled: true })
  expect(payment.getProduct('R100127')).toBeDefined()
})

it('asks about a purchase once in two hours, for each team and member', async () => {
  const { payment } = await open()
  const purchase = { transaction: 'GPA.1' } as Parameters<typeof payment.canPrompt>[0]
  const [team, member] = [{ id: 7, code: 'C' }, { id: 7 }] as Parameters<typeof payment.canPrompt>[1][]
  const ask = (owner = team, force = false) => payment.canPrompt(purchase, owner, force)
  expect([ask(), ask(), ask(member), ask(team, true)]).toEqual([true, false, true, true])
  later(2 * 3600)
  expect(ask()).toBe(true)
  expect(payment.canPrompt({ ...purchase, transaction: '' }, team, true)).toBe(false)
})
