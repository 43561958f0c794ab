import type { Billing, Bought, StoreProduct, StorePurchase } from '@/bridge'
import type { PhoneKind } from './kinds'
import type { Answer } from './trouble'

/**
 * A purchase in the phone's store, or a request that somebody must approve first. "paid": the app hasn't finished the
 * purchase yet.
 */
export interface Sold extends StorePurchase {
  state: 'waiting' | 'paid' | 'finished'
}

export interface StoreState {
  reachable: boolean
  /** False if the store can be reached but sends no products. */
  sells: boolean
  /**
   * SKUs of products that the store doesn't offer. Without single trades ("T0001"), the app sells each thing at one
   * tap, not several in a cart.
   */
  lacks: string[]
  /** The results of the next purchases, in this order. All purchases after them succeed. */
  next: NextPurchase[]
  sold: Sold[]
  charges: number
  /** The currency of the member's store account. */
  currency: keyof typeof rates
}

/**
 * The result of a purchase. A number means that the store sells this quantity, whatever quantity the app has
 * requested.
 */
type NextPurchase = Bought['outcome'] | number

export const newStore = (): StoreState => ({
  reachable: true,
  sells: true,
  lacks: [],
  next: [],
  sold: [],
  charges: 0,
  currency: 'USD',
})

const rates = { USD: 1, EUR: 0.9, JPY: 150 }
const priceFormats = Object.fromEntries(
  Object.keys(rates).map((currency) => [
    currency,
    new Intl.NumberFormat('en-US', { style: 'currency', currency }),
  ]),
)

const shelf: Record<string, [title: string, price: number]> = {
  R100070: ['Complete for $19.95', 19.99],
  R100069: ['Starter for $9.95', 9.99],
  R100048: ['Annual Season Pass', 49.99],
  R100127: ['Upgrade to Live Stats', 19.99],
  A0014: ['Benchsafe', 9.99],
  T0001: ['Individual trades ($3/ea)', 2.99],
  T0010: ['10 trades for $25', 24.99],
  T0020: ['20 trades for $40', 39.99],
  T0050: ['50 trades for $90', 89.99],
  T0100: ['100 trades for $175', 174.99],
}

const stores = {
  google: {
    store: 'Google',
    maxQuantity: 1,
    name: (sku: string) => sku.toLowerCase(),
    numbers: (number: string) => ({ charge: `GPA.${number}`, receipt: `token-${number}` }),
  },
  iphone: {
    store: 'iOS',
    maxQuantity: 10,
    name: (sku: string) => `com.qorvanta.golf.razevivez.${sku}`,
    numbers: (number: string) => ({ charge: number, receipt: number }),
  },
  amazon: {
    store: 'Amazon',
    maxQuantity: 1,
    name: (sku: string) => `com.qorvanta.golf.razevivez.${sku}`,
    // This payment id is longer than the game's server can store, as at the real Amazon.
    numbers: (number: string) => ({ charge: number.padEnd(54, '0'), receipt: `account|${number}` }),
  },
} as const

const reasons: Partial<Record<Bought['outcome'], string>> = {
  canceled: 'The purchase was canceled.',
  owned: 'This item is already owned.',
  unavailable: 'This item is unavailable.',
  failed: 'The store cannot be reached.',
}

/** Plays the store of this kind of phone. Its purchases are in `state`, so they survive a restart of the app. */
export function createStore(kind: PhoneKind, state: StoreState, answer: Answer, offline: () => boolean) {
  const model = kind === 'samsung' ? undefined : stores[kind]
  let tell: ((purchase: StorePurchase) => void) | undefined

  const asReported = ({ state: _state, ...purchase }: Sold): StorePurchase => ({ ...purchase })
  // Google drops a refunded purchase from the list. Other stores keep it, marked as canceled.
  const unfinished = () =>
    state.sold.filter((sold) => sold.state === 'paid' && !(sold.canceled && kind === 'google'))

  const product = (sku: string): StoreProduct => {
    const [title, dollars] = shelf[sku]!
    const { currency } = state
    const price =
      currency === 'JPY' ? Math.round(dollars * rates.JPY) : +(dollars * rates[currency]).toFixed(2)
    return {
      id: model!.name(sku),
      // Android's stores add the app's name to the product's.
      title: kind === 'iphone' ? title : `${title} (QOR Golf)`,
      price,
      currency,
      priceText: priceFormats[currency]!.format(price),
    }
  }

  const cutOff = () => !state.reachable || offline()
  function reach(): void {
    if (cutOff()) throw new Error(reasons.failed)
  }

  function sell(id: string, quantity: number, member?: string): Bought {
    if (cutOff()) return { outcome: 'failed', reason: reasons.failed }
    const sku = Object.keys(shelf).find((sku) => model!.name(sku) === id)
    const open = state.sold.find((sold) => sold.product === id && sold.state !== 'finished' && !sold.canceled)
    // Apple returns an unfinished purchase again, whoever has made it, and charges nothing.
    if (kind === 'iphone' && open?.state === 'paid') return { outcome: 'bought', purchase: asReported(open) }
    const next =
      !sku || quantity > model!.maxQuantity
        ? 'unavailable'
        : kind === 'google' && open
          ? 'owned'
          : (state.next.shift() ?? 'bought')
    if (typeof next === 'string' && next !== 'bought' && next !== 'waiting')
      return { outcome: next, reason: reasons[next] }

    // Payment ids must be unique, because the game's server also knows purchases from other phones and days.
    const number = `${Date.now()}-${++state.charges}`
    const sold: Sold = {
      product: id,
      ...model!.numbers(number),
      quantity: typeof next === 'number' ? next : quantity,
      canceled: false,
      // Amazon's store can't tell for which member a purchase was made.
      ...(member && kind !== 'amazon' && { member }),
      state: next === 'waiting' ? 'waiting' : 'paid',
    }
    state.sold.push(sold)
    return next === 'waiting' ? { outcome: 'waiting' } : { outcome: 'bought', purchase: asReported(sold) }
  }

  const billing: Billing | undefined = model && {
    store: model.store,
    maxQuantity: model.maxQuantity,
    start: (ids, delivered) =>
      answer('billing.start', () => {
        reach()
        tell = delivered
        const left = unfinished()
        // Report unfinished purchases only after the app has received the list of products.
        setTimeout(() => left.forEach((sold) => delivered(asReported(sold))))
        return Object.keys(shelf)
          .filter((sku) => !state.lacks.includes(sku))
          .map(product)
          .filter(({ id }) => state.sells && ids.includes(id))
      }),
    buy: (id, quantity = 1, member) => answer('billing.buy', () => sell(id, quantity, member)),
    unfinished: () =>
      answer('billing.unfinished', () => {
        reach()
        return unfinished().map(asReported)
      }),
    finish: ({ charge }) =>
      answer('billing.finish', () => {
        reach()
        const sold = unfinished().find((sold) => sold.charge === charge)
        if (!sold) throw new Error('The store does not know this purchase.')
        sold.state = 'finished'
      }),
  }

  const store = {
    next: (...answers: NextPurchase[]) => void state.next.push(...answers),
    /** Approves all purchases that wait for approval. */
    approve() {
      const approved = state.sold.filter((sold) => sold.state === 'waiting')
      for (const sold of approved) {
        sold.state = 'paid'
        tell?.(asReported(sold))
      }
    },
    decline: () => void (state.sold = state.sold.filter((sold) => sold.state !== 'waiting')),
    /** Reports all unfinished purchases again, as the store does whenever the app starts. */
    deliver: () => unfinished().forEach((sold) => tell?.(asReported(sold))),
    /** Refunds the latest purchase, or the one with the payment id `charge`. */
    refund(charge?: string) {
      const sold = state.sold.findLast(
        (sold) => sold.state !== 'waiting' && (!charge || sold.charge === charge),
      )
      if (!sold) throw new Error('Nothing to give back')
      sold.canceled = true
      if (kind !== 'google') tell?.(asReported(sold))
    },
    reachable: (is: boolean) => void (state.reachable = is),
  }

  return { billing, store }
}
