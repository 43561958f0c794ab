import { registerPlugin, type PluginListenerHandle } from '@capacitor/core'
import { signal } from '@/bridge/signal'
import type { Billing, Bought, StorePurchase } from '@/bridge/types'
import { answered } from './phoneStore'

/**
 * Amazon's Appstore. There is no plug-in for it yet: an app for Amazon's devices has to bring a native half of
 * this name and shape over Amazon's own library. A request is acknowledged at once; its answer is an event.
 */
interface AmazonPlugin {
  start(): Promise<{ status?: string; mode?: string }>
  getProductData(options: { skus: string[] }): Promise<Request>
  purchase(options: { sku: string }): Promise<Request>
  /** With `reset` from the first purchase on, without it from where the last answer ended. */
  getPurchaseUpdates(options: { reset: boolean }): Promise<Request>
  notifyFulfillment(options: { receiptId: string; fulfillmentResult: 'FULFILLED' }): Promise<void>
  addListener(event: 'productData', listener: (answer: ProductData) => void): Promise<PluginListenerHandle>
  addListener(event: 'purchase', listener: (answer: PurchaseAnswer) => void): Promise<PluginListenerHandle>
  addListener(event: 'purchaseUpdates', listener: (answer: Updates) => void): Promise<PluginListenerHandle>
}

interface Request {
  requestId: string
}

interface ProductData extends Request {
  status: string
  productDataMap: Record<string, { sku: string; title: string; price: string }>
}

interface Receipt {
  sku: string
  receiptId: string
  /** In ms. */
  purchaseDate: number
  cancelDate?: number
}

interface PurchaseAnswer extends Request {
  status: string
  purchaseReceipt?: Receipt
  amazonUserData: { userId: string }
}

interface Updates extends Request {
  receipts: Receipt[]
  hasMore: boolean
  amazonUserData: { userId: string }
}

export const AMAZON_PLUGIN = 'AmazonBilling'
const plugin = registerPlugin<AmazonPlugin>(AMAZON_PLUGIN)

export function amazonStore(): Billing {
  const [products, purchases, updates] = [
    signal<[ProductData]>(),
    signal<[PurchaseAnswer]>(),
    signal<[Updates]>(),
  ]
  let isSandbox: boolean | undefined

  void plugin.addListener('productData', products.tell)
  void plugin.addListener('purchase', purchases.tell)
  void plugin.addListener('purchaseUpdates', updates.tell)

  async function unfinished(reset = true): Promise<StorePurchase[]> {
    const asked = ask(updates.on, () => plugin.getPurchaseUpdates({ reset }))
    const { receipts, hasMore, amazonUserData } = await answered(asked)
    const found = receipts.map((receipt) => read(receipt, amazonUserData.userId))
    return hasMore ? [...found, ...(await unfinished(false))] : found
  }

  return {
    store: 'Amazon',
    maxQuantity: 1,
    async start(skus) {
      const { status, mode = '' } = await answered(plugin.start())
      if (status && !/^success/i.test(status)) throw new Error(`Amazon payments not supported (${status}).`)
      if (/sandbox|production/i.test(mode)) isSandbox = /sandbox/i.test(mode)
      const { productDataMap } = await answered(ask(products.on, () => plugin.getProductData({ skus })))
      return Object.values(productDataMap).map(({ sku, title, price }) => ({
        id: sku,
        title,
        price: priceIn(price),
        currency: '',
        priceText: price,
      }))
    },
    async buy(sku) {
      try {
        return outcomeOf(await ask(purchases.on, () => plugin.purchase({ sku })))
      } catch (reason) {
        return { outcome: 'failed', reason: reason instanceof Error ? reason.message : String(reason) }
      }
    },
    unfinished,
    async finish({ receipt }) {
      const receiptId = receipt.slice(receipt.indexOf('|') + 1)
      await answered(plugin.notifyFulfillment({ receiptId, fulfillmentResult: 'FULFILLED' }))
    },
    sandbox: () => isSandbox,
  }
}

/** The answer may come before the request is acknowledged, and that of an earlier request at any time. */
async function ask<Answer extends Request>(
  on: (listener: (answer: Answer) => void) => () => void,
  request: () => Promise<Request>,
): Promise<Answer> {
  const early: Answer[] = []
  let hear = (answer: Answer) => void early.push(answer)
  const stop = on((answer) => hear(answer))
  try {
    const { requestId } = await request()
    const isOurs = (answer: Answer) => answer.requestId === requestId
    return (
      early.find(isOurs) ??
      (await new Promise((resolve) => (hear = (answer) => void (isOurs(answer) && resolve(answer)))))
    )
  } finally {
    stop()
  }
}

function outcomeOf({ status, purchaseReceipt, amazonUserData }: PurchaseAnswer): Bought {
  switch (status) {
    case 'SUCCESSFUL':
      if (purchaseReceipt)
        return { outcome: 'bought', purchase: read(purchaseReceipt, amazonUserData.userId) }
      break
    case 'PENDING':
      return { outcome: 'waiting' }
    case 'ALREADY_PURCHASED':
      return { outcome: 'owned', reason: status }
    case 'INVALID_SKU':
      return { outcome: 'unavailable', reason: status }
  }
  // The store doesn't say whether it refused or the member has changed their mind.
  return { outcome: 'canceled', reason: status }
}

/** The game looks at 39 characters of a charge: the date in front tells long ones apart. */
const LONG = 39

function read({ sku, receiptId, purchaseDate, cancelDate }: Receipt, userId: string): StorePurchase {
  return {
    product: sku,
    charge: receiptId.length > LONG ? `${purchaseDate}-${receiptId}` : receiptId,
    receipt: `${userId}|${receiptId}`,
    quantity: 1,
    canceled: !!cancelDate,
  }
}

/** "$1,299.00", "1.299,00 €" and "¥450": the last mark with one or two digits behind it begins the cents. */
export function priceIn(text: string): number {
  const [, whole, cents = ''] = /^(.*?)(?:[.,](\d\d?))?$/.exec(text.replace(/[^\d.,]/g, ''))!
  return Number(`${whole!.replace(/[.,]/g, '')}.${cents}`)
}
