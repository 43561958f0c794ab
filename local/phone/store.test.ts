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
  /** Closes the app and opens it again. */
  const restart = () => start(kind, JSON.stringify(phone.state))
  return { phone, billing, delivered, pack: products![0]!.id, restart }
}

it.each(['google', 'iphone', 'amazon'] as const)(
  'reports a purchase again if the app missed it: %s',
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

it('a waiting purchase is paid once it is approved, even after a restart', async () => {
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

it('Google does not sell a product again before its last purchase is finished', async () => {
  const { billing, pack } = await start('google')
  await billing.buy(pack)
  expect(await billing.buy(pack)).toMatchObject({ outcome: 'owned' })
})
