import type { Billing, Bought, StoreProduct, StorePurchase } from '@/bridge/types'
import { answered, purchasePlugin } from './purchasePlugin'

interface Price {
  formatted_price: string
  price_amount_micros: number
  price_currency_code: string
  offer_token?: string
}

/** With several prices on offer, such as a sale, they stand in `offers`. */
type Product = { productId: string; title: string } & (Price | { offers: Price[] })

interface Purchase {
  productIds: string[]
  orderId?: string
  purchaseToken: string
  quantity?: number
  getPurchaseState: number
}

const PAID = 1

/** Google Play. A purchase that isn't finished within three days is given back, and leaves the list. */
export function googlePlay(): Billing {
  const offers = new Map<string, string | undefined>()
  let connected: Promise<void> | undefined
  let tell: ((purchase: StorePurchase) => void) | undefined
  let buying: { product: string; purchase?: Purchase } | undefined
  let asking: ((purchases: Purchase[]) => void)[] = []

  const deliver = (purchase: Purchase) => purchase.getPurchaseState === PAID && tell?.(read(purchase))

  void purchasePlugin.addListener('purchasesUpdated', ({ purchases }: { purchases: Purchase[] }) => {
    for (const purchase of purchases) {
      if (buying && purchase.productIds.includes(buying.product)) buying.purchase = purchase
      else deliver(purchase)
    }
  })
  // The answer to `getPurchases`, and once a day by itself.
  void purchasePlugin.addListener('setPurchases', ({ purchases }: { purchases: Purchase[] }) => {
    if (!asking.length) purchases.forEach(deliver)
    for (const answer of asking) answer(purchases)
    asking = []
  })

  async function unfinished(): Promise<StorePurchase[]> {
    const purchases = new Promise<Purchase[]>((resolve) => asking.push(resolve))
    await purchasePlugin.getPurchases()
    return (await answered(purchases)).filter(({ getPurchaseState }) => getPurchaseState === PAID).map(read)
  }

  return {
    store: 'Google',
    maxQuantity: 1,
    async start(products, delivered) {
      tell = delivered
      connected ??= answered(purchasePlugin.init())
      await connected.catch((reason) => {
        connected = undefined
        throw reason
      })
      const found = await answered(purchasePlugin.getAvailableProducts({ inAppSkus: products, subsSkus: [] }))
      return (found.products as Product[]).map((product): StoreProduct => {
        const price = 'offers' in product ? product.offers[0]! : product
        offers.set(product.productId, price.offer_token)
        return {
          id: product.productId,
          title: product.title,
          price: price.price_amount_micros / 1e6,
          currency: price.price_currency_code,
          priceText: price.formatted_price,
        }
      })
    },
    async buy(product) {
      const sale: typeof buying = (buying = { product })
      try {
        await purchasePlugin.buy({ productId: product, additionalData: { offerToken: offers.get(product) } })
      } catch (reason) {
        return refusal(reason)
      } finally {
        buying = undefined
      }
      // News of another purchase ends the call, too. What this one comes to is then delivered.
      if (!sale.purchase) return { outcome: 'failed' }
      return sale.purchase.getPurchaseState === PAID
        ? { outcome: 'bought', purchase: read(sale.purchase) }
        : { outcome: 'waiting' }
    },
    unfinished,
    async finish(purchase) {
      try {
        await answered(purchasePlugin.consumePurchase({ purchaseToken: purchase.receipt }))
      } catch (reason) {
        // It may have been done, and only the answer been lost.
        if ((await unfinished()).some(({ charge }) => charge === purchase.charge)) throw reason
      }
    },
  }
}

const read = ({ productIds, orderId, purchaseToken, quantity = 1 }: Purchase): StorePurchase => ({
  product: productIds[0]!,
  // What a promotion gave away has no order.
  charge: orderId || purchaseToken,
  receipt: purchaseToken,
  quantity,
  canceled: false,
})

/** The store's codes by name: some refusals come without the number. */
function refusal(reason: unknown): Bought {
  const text = reason instanceof Error ? reason.message : String(reason)
  const outcome = text.includes('USER_CANCELED')
    ? 'canceled'
    : text.includes('ITEM_ALREADY_OWNED')
      ? 'owned'
      : /ITEM_UNAVAILABLE|not registered/.test(text)
        ? 'unavailable'
        : 'failed'
  return { outcome, reason: text }
}
