import { ExceptionCode, registerPlugin, type PluginListenerHandle } from '@capacitor/core'
import type { Billing, Bought, StoreProduct, StorePurchase } from '@/bridge/types'
import { withTimeout } from '@/bridge/withTimeout'
import { atStart } from './atStart'

/** A purchase as the plug-in reports it. `account` is the buyer's id from `markOf`. */
type ReportedPurchase = Omit<StorePurchase, 'member'> & { account?: string }

/** Amazon tells a price only as text. */
type ReportedProduct = Pick<StoreProduct, 'id' | 'title' | 'priceText'> & Partial<StoreProduct>

/** The app's own plug-in: `StorePlugin.swift`, and a `StorePlugin.java` for each Android store. */
interface StorePlugin {
  /** `store`: the one that this build sells through; `installer`: the package name of the store that installed the app. */
  about(): Promise<{ store: Billing['store']; installer?: string }>
  products(options: { ids: string[] }): Promise<{ products: ReportedProduct[]; sandbox?: boolean }>
  /** Only works for products that `products` has returned before. */
  buy(options: {
    id: string
    quantity: number
    account?: string
  }): Promise<{ outcome: Bought['outcome']; reason?: string; purchase?: ReportedPurchase }>
  /** Amazon's list comes in pages: `next` asks for the next page instead of the first. */
  unfinished(options: { next: boolean }): Promise<{ purchases: ReportedPurchase[]; hasMore?: boolean }>
  finish(purchase: StorePurchase): Promise<void>
  addListener(
    event: 'purchase',
    listener: (purchase: ReportedPurchase) => void,
  ): Promise<PluginListenerHandle>
}

const plugin = registerPlugin<StorePlugin>('Store')

/** In ms. A store may never answer, for example while it is being updated. */
const PATIENCE = 20_000
const answered = <T>(call: Promise<T>): Promise<T> =>
  withTimeout(PATIENCE, call, 'The store does not answer.')

/** Undefined in older apps, which lack the plug-in. */
export const aboutStore = () => atStart(plugin.about())

/** Google Play, Apple's App Store or Amazon's Appstore. */
export function phoneStore(store: Billing['store']): Billing {
  let tell: ((purchase: StorePurchase) => void) | undefined
  let isSandbox: boolean | undefined

  async function find(ids: string[]): Promise<StoreProduct[]> {
    const { products, sandbox } = await answered(plugin.products({ ids }))
    isSandbox = sandbox
    return products.map((product) => ({ price: priceIn(product.priceText), currency: '', ...product }))
  }

  async function unfinished(next = false): Promise<StorePurchase[]> {
    const { purchases, hasMore } = await answered(plugin.unfinished({ next }))
    const found = purchases.map(read)
    return hasMore ? [...found, ...(await unfinished(true))] : found
  }

  return {
    store,
    maxQuantity: store === 'iOS' ? 10 : 1,
    async start(ids, delivered) {
      // The plug-in keeps earlier purchases for the first listener.
      if (!tell) void plugin.addListener('purchase', (purchase) => tell!(read(purchase)))
      tell = delivered
      try {
        return await find(ids)
      } catch (reason) {
        if ((reason as { code?: string }).code === ExceptionCode.Unavailable) return undefined
        throw reason
      }
    },
    async buy(id, quantity = 1, member) {
      try {
        // Ask for the product first, to notice within seconds that the store doesn't answer. The purchase itself has
        // no time limit, since the member may take long.
        await find([id])
        const { purchase, ...answer } = await plugin.buy({ id, quantity, account: markOf(member) })
        return (purchase ? { ...answer, purchase: read(purchase) } : answer) as Bought
      } catch (reason) {
        return { outcome: 'failed', reason: reason instanceof Error ? reason.message : String(reason) }
      }
    },
    unfinished: () => unfinished(),
    finish: (purchase) => answered(plugin.finish(purchase)),
    sandbox: () => isSandbox,
  }
}

/** Apple accepts a buyer's id only as a UUID, so the member's number is written at the end of this one. */
const MARK = '00000000-0000-4000-8000-'
const markOf = (member = ''): string | undefined =>
  /^\d{1,12}$/.test(member) ? MARK + member.padStart(12, '0') : undefined

function read({ account, ...purchase }: ReportedPurchase): StorePurchase {
  const member = account?.startsWith(MARK) && String(Number(account.slice(MARK.length)))
  return member ? { ...purchase, member } : purchase
}

/** Reads "$1,299.00", "1.299,00 €" and "¥450": only a separator with one or two digits after it begins the cents. */
function priceIn(text: string): number {
  const [, whole, cents = ''] = /^(.*?)(?:[.,](\d\d?))?$/.exec(text.replace(/[^\d.,]/g, ''))!
  return Number(`${whole!.replace(/[.,]/g, '')}.${cents}`)
}
