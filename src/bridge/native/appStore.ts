import type { Billing, Bought, StorePurchase } from '@/bridge/types'
import { answered, purchasePlugin } from './purchasePlugin'
import { storage } from './storage'

interface Product {
  id: string
  title: string
  price: string
  priceMicros: number
  currency: string
}

interface Transaction {
  state: string
  productId: string
  transactionIdentifier: string
  quantity?: number
  errorCode?: number
  errorText?: string
  /** The transaction as the App Store has signed it. */
  jwsRepresentation?: string
}

const CANCELED = 6777006
const LIST = 'appStorePurchases'

/** Apple's App Store. It names a purchase once and never again, so we keep the list of what is unfinished. */
export function appStore(): Billing {
  const list = storage.get(LIST).then(
    (kept) => new Map((kept as StorePurchase[] | null)?.map((purchase) => [purchase.charge, purchase])),
    () => new Map<string, StorePurchase>(),
  )
  let tell: ((purchase: StorePurchase) => void) | undefined
  let buying: { product: string; outcome?: Bought | Promise<Bought> } | undefined

  async function keep(purchase: StorePurchase, unfinished: boolean): Promise<void> {
    const purchases = await list
    if (unfinished) purchases.set(purchase.charge, purchase)
    else purchases.delete(purchase.charge)
    // Without it the list still holds until the app ends.
    await storage.set(LIST, [...purchases.values()]).catch(() => {})
  }

  // From the first moment on: what an earlier start left is told when the app opens.
  void purchasePlugin.addListener('transactionUpdated', (transaction: Transaction) => {
    const { state, productId } = transaction
    const asked = buying?.product === productId ? buying : undefined
    if (state === 'PaymentTransactionStatePurchased') {
      const purchase = read(transaction)
      const kept = keep(purchase, !purchase.canceled)
      if (asked && !asked.outcome && !purchase.canceled)
        asked.outcome = kept.then(() => ({ outcome: 'bought', purchase }))
      else void kept.then(() => tell?.(purchase))
    } else if (asked && state === 'PaymentTransactionStateDeferred') {
      asked.outcome = { outcome: 'waiting' }
    } else if (asked && state === 'PaymentTransactionStateFailed') {
      const outcome = transaction.errorCode === CANCELED ? 'canceled' : 'failed'
      asked.outcome = { outcome, reason: transaction.errorText }
    }
  })

  return {
    store: 'iOS',
    maxQuantity: 10,
    async start(products, delivered) {
      tell = delivered
      await answered(purchasePlugin.init())
      const { canMakePayments } = await answered(purchasePlugin.canMakePayments())
      if (!canMakePayments) throw new Error('This device may not buy in the App Store.')
      const { validProducts } = await answered(purchasePlugin.load({ productIds: products }))
      return (validProducts as Product[]).map(({ id, title, price, priceMicros, currency }) => ({
        id,
        title,
        price: priceMicros / 1e6,
        currency,
        priceText: price,
      }))
    },
    async buy(product, quantity = 1) {
      const sale: typeof buying = (buying = { product })
      try {
        await purchasePlugin.purchase({ productId: product, quantity })
      } catch (reason) {
        const text = reason instanceof Error ? reason.message : String(reason)
        return { outcome: text.includes('not loaded') ? 'unavailable' : 'failed', reason: text }
      } finally {
        buying = undefined
      }
      return sale.outcome ?? { outcome: 'failed' }
    },
    unfinished: async () => [...(await list).values()],
    async finish(purchase) {
      // Succeeds also for what was finished before, when only our list doesn't know of it.
      await answered(purchasePlugin.finish({ transactionId: purchase.charge }))
      await keep(purchase, false)
    },
  }
}

const read = (transaction: Transaction): StorePurchase => ({
  product: transaction.productId,
  charge: transaction.transactionIdentifier,
  receipt: transaction.transactionIdentifier,
  quantity: transaction.quantity ?? 1,
  canceled: wasGivenBack(transaction.jwsRepresentation),
})

/** What was given back is told like a purchase; only the signed text says so. */
function wasGivenBack(signed = ''): boolean {
  try {
    const facts = signed.split('.')[1]!.replace(/-/g, '+').replace(/_/g, '/')
    return !!JSON.parse(atob(facts)).revocationDate
  } catch {
    return false
  }
}
