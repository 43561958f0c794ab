import { registerPlugin, type PluginListenerHandle } from '@capacitor/core'
import type { Billing, Bought, StoreProduct, StorePurchase } from '@/bridge/types'
import { within } from '@/bridge/within'

/** As the phone's store tells of it, with the member's mark. */
type Told = Omit<StorePurchase, 'member'> & { account?: string }

/** The app's own plug-in: `StorePlugin.java` and `StorePlugin.swift`. */
interface StorePlugin {
  products(options: { ids: string[] }): Promise<{ products: StoreProduct[] }>
  buy(options: {
    id: string
    quantity: number
    account?: string
  }): Promise<{ outcome: Bought['outcome']; reason?: string; purchase?: Told }>
  unfinished(): Promise<{ purchases: Told[] }>
  finish(purchase: StorePurchase): Promise<void>
  addListener(event: 'purchase', listener: (purchase: Told) => void): Promise<PluginListenerHandle>
}

const plugin = registerPlugin<StorePlugin>('Store')
const PATIENCE = 20_000

/** Stores may keep silent, such as one that is being updated. */
export const answered = <T>(call: Promise<T>): Promise<T> =>
  within(PATIENCE, call, 'The store does not answer.')

/** Google Play or Apple's App Store. */
export function phoneStore(store: 'Google' | 'iOS'): Billing {
  let tell: ((purchase: StorePurchase) => void) | undefined

  const unfinished = async () => (await answered(plugin.unfinished())).purchases.map(read)

  return {
    store,
    maxQuantity: store === 'iOS' ? 10 : 1,
    async start(ids, delivered) {
      // What comes earlier is kept for the first listener.
      if (!tell) void plugin.addListener('purchase', (purchase) => tell!(read(purchase)))
      tell = delivered
      return (await answered(plugin.products({ ids }))).products
    },
    async buy(id, quantity = 1, member) {
      try {
        // The member may take long; whether there is a store at all is known soon.
        await unfinished()
        const { purchase, ...answer } = await plugin.buy({ id, quantity, account: markOf(member) })
        return (purchase ? { ...answer, purchase: read(purchase) } : answer) as Bought
      } catch (reason) {
        return { outcome: 'failed', reason: reason instanceof Error ? reason.message : String(reason) }
      }
    },
    unfinished,
    finish: (purchase) => answered(plugin.finish(purchase)),
  }
}

/** The member's number, in the only form that Apple keeps. */
const MARK = '00000000-0000-4000-8000-'
const markOf = (member = ''): string | undefined =>
  /^\d{1,12}$/.test(member) ? MARK + member.padStart(12, '0') : undefined

function read({ account, ...purchase }: Told): StorePurchase {
  const member = account?.startsWith(MARK) && String(Number(account.slice(MARK.length)))
  return member ? { ...purchase, member } : purchase
}
