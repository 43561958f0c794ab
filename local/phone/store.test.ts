import { expect, it, vi } from 'vitest'
import type { StorePurchase } from '@/bridge'
import { installPhone, type PhoneKind } from '.'

const start = async (kind: PhoneKind, state?: string) => {
  const phone = installPhone(kind, JSON.parse(state ?? '{}'))
  const billing = phone.bridge.billing!
  const delivered = vi.fn<(purchase: StorePurchase) => void>()
  const products = await billing.start(
    [kind === 'google' ? 't0010' : 'com.qorvanta.golf.razevivez.T0010'],
    delivered,
  )
  /** The app is closed and opened again. */
  const restart = () => start(kind, JSON.stringify(phone.state))
  return { phone, billing, delivered, pack: products![0]!.id, restart }
}

it.each(['google', 'iphone', 'amazon'] as const)(
  'a purchase that the app never heard of comes back, %s',
  async (kind) => {
    const first = await start(kind)
    first.phone.lose('billing.buy')
    void first.billing.buy(first.pack)
    await vi.waitFor(() => expect(first.phone.state.store.sold).toHaveLength(1))
    const { billing, delivered, restart } = await first.restart()
    const [purchase] = await billing.unfinished()
    await vi.waitFor(() => expect(delivered).toHaveBeenCalledExactlyOnceWith(purchase))
    await billing.finish(purchase!)
    expect(await (await restart()).billing.unfinished()).toEqual([])
  },
)

it('what waits for approval is paid for once it is approved, days later too', async () => {
  const first = await start('iphone')
  first.phone.store.next('waiting')
  expect(await first.billing.buy(first.pack, 2)).toEqual({ outcome: 'waiting' })
  const { phone, billing, delivered } = await first.restart()
  expect(await billing.unfinished()).toEqual([])
  phone.store.approve()
  expect(delivered).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ product: first.pack, quantity: 2 }),
  )
})

it('Google sells nothing twice that is not finished', async () => {
  const { billing, pack } = await start('google')
  await billing.buy(pack)
  expect(await billing.buy(pack)).toMatchObject({ outcome: 'owned' })
})
