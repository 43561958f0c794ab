import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { broadcast, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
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
  ['where it has nothing to sell', 'google', { sells: false }, [], false],
] as const)('offers the right ways to pay %s', async (_, kind, store, ways, available) => {
  const { payment } = await open(kind, store)
  const told = vi.fn()
  listen('event:payment', told)
  const [first, second] = [payment.init(), payment.init()]
  expect(payment.isInitialized()).toBe(true)
  await Promise.allSettled([first, second])
  expect([payment.getAvailable(), payment.isAvailable()]).toEqual([ways, available])
  expect(told).toHaveBeenCalled()
})

/** Opens a screen every 30 seconds for half an hour. Returns how often the app tried to start the phone's store. */
async function visitScreens(payment: ReturnType<typeof usePaymentService>): Promise<number> {
  const ask = vi.spyOn(bridge().billing!, 'start')
  for (let screen = 0; screen < 60; screen++) {
    if (!payment.isInitialized()) await payment.init().catch(() => {})
    later(30)
  }
  return ask.mock.calls.length
}

it.each([
  ['google', { reachable: false }, 3],
  ['google', { sells: false }, 3],
  // Apple's store is tried again and again, because an iPhone may not use cards instead.
  ['iphone', { reachable: false }, 30],
] as const)(
  'on %s a store with %o is asked %i times, and is never replaced by cards',
  async (kind, store, times) => {
    const { payment } = await open(kind, store)
    expect(await visitScreens(payment)).toBe(times)
    expect(payment.isAvailable()).toBe(false)
  },
)

it('sells as soon as the store has its products, even at a later visit', async () => {
  const { phone, payment } = await open('google', { reachable: false })
  await visitScreens(payment)
  phone!.store.reachable(true)
  expect(payment.isInitialized()).toBe(true)
  phone!.pause()
  phone!.resume()
  await vi.waitFor(() => expect(payment.isInitialized()).toBe(false))
  await payment.init()
  expect(payment.isAvailable()).toBe('Google')
})

it.each([
  ['google', 'billing', true],
  ['iphone', 'billing', false],
  ['iphone', 'plug-in for the store', false],
] as const)('if %s has no %s, members can pay by card: %s', async (kind, missing, takesCards) => {
  const { phone, payment } = await open(kind)
  if (missing === 'billing') phone!.bridge.billing!.start = async () => undefined
  else phone!.bridge.billing = undefined
  await payment.init().catch(() => {})
  expect(payment.getAvailable()).toEqual(takesCards ? ['Web'] : [])
})

it('starts once the phone is online', async () => {
  const { phone, payment } = await open('google')
  phone!.online(false)
  await expect(payment.init()).rejects.toThrow('Not connected.')
  phone!.online(true)
  await vi.waitFor(() => expect(payment.isAvailable()).toBe('Google'))
})

it('sells only products that the store has, and packages only if the game offers them', async () => {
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

it('asks about a purchase at most every two hours, separately for each team and member', async () => {
  const { payment } = await open()
  const purchase = { transaction: 'GPA.1' } as Parameters<typeof payment.canPrompt>[0]
  const [team, member] = [{ id: 7, code: 'C' }, { id: 7 }] as Parameters<typeof payment.canPrompt>[1][]
  const ask = (owner = team, force = false) => payment.canPrompt(purchase, owner, force)
  expect([ask(), ask(), ask(member), ask(team, true)]).toEqual([true, false, true, true])
  later(2 * 3600)
  expect(ask()).toBe(true)
  expect(payment.canPrompt({ ...purchase, transaction: '' }, team, true)).toBe(false)
})
