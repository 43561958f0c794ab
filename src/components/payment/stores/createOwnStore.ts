import { broadcast } from '@/app/events'
import { logger } from '@/app/logger'
import { isRefused } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge, type Billing, type Bought, type StoreProduct, type StorePurchase } from '@/bridge'
import { $flash } from '@/components/flash'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { canUse } from '@/components/payment/catalogue'
import { withPrice } from '@/components/payment/money'
import { askWhoBought } from '@/components/payment/orders/askWhoBought'
import { tellApproved, useOrderBook } from '@/components/payment/orders/OrderBook'
import { findSale, isLeftOver, recordPurchase } from '@/components/payment/orders/recordPurchase'
import type { OrderItem, Product, Purchase, Recipient, Sale } from '@/components/payment/types'

const log = logger('PaymentService')

/** The answer of the phone's store if it has sold nothing, or if somebody must approve the purchase first. */
type Unsold = Exclude<Bought['outcome'], 'bought'>

/** Amazon's product names begin with the app's id, except in the app with this id. */
const WITHOUT_NAME = 'com.qorvanta.football.razevivez'

/**
 * Connects the app with the phone's store, whose names for products differ from the game's. This file is loaded only
 * on phones that have a store.
 */
export function createOwnStore(billing: Billing, getProducts: () => Product[]) {
  const settings = useSettingsService()
  const login = useLoginService()
  const book = useOrderBook()
  const source = billing.store
  let shelf: StoreProduct[] = []

  // ------------------------------------------------------------- names and prices

  function nameOf(sku: string): string {
    if (source === 'Google') return sku.toLowerCase()
    const isBare = !settings.id || (source === 'Amazon' && settings.id === WITHOUT_NAME)
    return isBare ? sku : `${settings.id}.${sku}`
  }

  const productOf = (name: string) => getProducts().find(({ id }) => nameOf(id) === name)

  /**
   * Copies the prices of the phone's store to the game's products. Products that the store doesn't have are taken off
   * sale.
   */
  function priceProducts(): void {
    for (const product of getProducts()) {
      const found = shelf.find(({ id, title }) => id === nameOf(product.id) && !/\bdeleted\b/i.test(title))
      if (found) Object.assign(product, facts(found))
      else product.canceled = true
    }
  }

  const facts = ({ id, title, price, currency }: StoreProduct) => ({
    productId: id,
    price,
    ...(currency && currency !== 'USD' && { currency }),
    name: title.replace(/\s*\(.*/, '').trim(),
  })

  function read(sold: StorePurchase): Purchase | undefined {
    const product = productOf(sold.product)
    if (!product) return undefined
    const { id, name, currency, price, original } = product
    return {
      id,
      name: withPrice(name, price ?? original, currency),
      // The game expects dollars. If the phone's store uses another currency, send the list price.
      price: currency ? original : (price ?? original),
      quantity: sold.quantity,
      source,
      productId: sold.product,
      transaction: sold.charge,
      receipt: sold.receipt,
      ...(sold.member && { member: sold.member }),
      ...(isSandbox() && { sandbox: true }),
    }
  }

  function isSandbox(): boolean {
    const tries = settings.debug || login.isReviewer()
    return billing.sandbox?.() ?? (tries && bridge().platform.debugBuild)
  }

  // ------------------------------------------------------------- buying

  let last: Promise<unknown> = Promise.resolve()

  /**
   * Runs operations of the phone's store one after the other. The stores mix up their answers if two run at the same
   * time.
   */
  function inTurn<T>(operation: () => Promise<T>): Promise<T> {
    const turn = last.then(operation)
    last = turn.catch(() => {})
    return turn
  }

  /**
   * Starts the phone's store. Returns false if the phone has none. Rejects if the store can't send its products now.
   */
  async function start(): Promise<boolean> {
    const names = getProducts().map(({ id }) => nameOf(id))
    const found = await inTurn(() => billing.start(names, delivered))
    shelf = found ?? []
    return !!found
  }

  const finishedCharges = new Set<string>()

  /**
   * Called by the phone's store for purchases that were approved late, were left from an earlier start, or were
   * refunded.
   */
  function delivered(sold: StorePurchase): void {
    const purchase = read(sold)
    if (!purchase) return log.warn('Unknown product:', sold.product)
    if (sold.canceled) book.remove(purchase)
    // The store may report a purchase again that is already finished. Ignore it.
    else if (!finishedCharges.has(sold.charge)) book.add(purchase)
    void settle()
  }

  /** Buys a product in the phone's store. The purchase is saved at once, so that it isn't lost if the app crashes. */
  async function buy(
    { id, quantity }: OrderItem,
    { member, team, email }: Recipient,
  ): Promise<Purchase | Unsold> {
    const noteAnswer = book.noteRequest({ id, source, member, team, email: member ? undefined : email })
    const before = new Set(book.own().map(({ transaction }) => transaction))
    const answer = await inTurn(() =>
      billing.buy(nameOf(id), Math.min(quantity, billing.maxQuantity), member),
    )
    let bought = answer.outcome === 'bought' ? book.add(read(answer.purchase)!) : undefined
    if (answer.outcome === 'canceled') {
      // Google also says this if the member closes its window while it still charges them.
      await refresh().catch((reason) => log.warn('No list of purchases:', reason))
      bought = book
        .own()
        .find((one) => one.id === id && one.source === source && !before.has(one.transaction))
    }
    // Apple returns an unfinished purchase again instead of selling a new one, even to another member.
    const isOurs = bought && !bought.recorded && (bought.member ?? member) === member && canUse(bought, team)
    if (bought && isOurs) {
      noteAnswer('bought')
      return bought
    }
    const outcome = answer.outcome === 'bought' ? 'owned' : answer.outcome
    log.info(`${id}: ${outcome}`, 'reason' in answer ? answer.reason : '')
    noteAnswer(outcome)
    return outcome
  }

  let hasList = false

  /**
   * Makes sure that the app knows the store's purchases before the first order. It may have crashed right after a
   * purchase, and must not buy the same again.
   */
  const knowPurchases = async (): Promise<void> => (hasList ? undefined : refresh())

  /** Replaces the saved purchases with the list of the phone's store. */
  async function refresh(): Promise<void> {
    const sold = await inTurn(billing.unfinished)
    book.takeList(
      source,
      sold.filter(({ canceled }) => !canceled).flatMap((one) => read(one) ?? []),
    )
    hasList = true
  }

  // ------------------------------------------------------------- finishing purchases

  let settling: Promise<void> | undefined

  /**
   * Tells the game about new purchases, and tells the phone's store which of them the game has recorded. If this is
   * already running, it runs once more afterwards: the first run may have failed without a connection.
   */
  async function settle(): Promise<void> {
    await settling
    await (settling ??= settleAll().finally(() => (settling = undefined)))
  }

  /** Waits until `settle` has finished. Call this before a new order, so that both don't use the same purchase. */
  const rest = async () => void (await settling)

  /** Payment ids of purchases that wait for a new team, or for the member to choose a team. */
  const unused = new Set<string>()

  async function settleAll(): Promise<void> {
    let hasFinished = false
    const known = unused.size
    // Google sells a product again only after its last purchase is finished, whoever has made it.
    for (const purchase of book.others()) {
      if (!purchase.recorded || purchase.source !== source || !settings.online) continue
      await finishKnown(purchase).catch((reason) => log.warn(`${purchase.id} stays in the list:`, reason))
    }
    for (const purchase of book.own()) {
      if (book.busy || !settings.online || !login.isLoggedIn()) break
      if (purchase.source !== source) continue
      if (await finished(purchase)) hasFinished = true
      else if (!purchase.recorded) unused.add(purchase.transaction)
    }
    if (hasFinished) broadcast('event:consumed')
    if (unused.size > known) broadcast('event:unusedPurchase')
    if (!book.busy) void askWhoBought().then(async (isTheirs) => void (isTheirs && (await settle())))
  }

  async function finished(purchase: Purchase): Promise<boolean> {
    // This purchase belongs to an order that has failed. Leave it for the member's next try, and only check whether
    // the game has already recorded it.
    const waitsForTap = !purchase.recorded && book.isInOrder(purchase)
    try {
      const sale = await (waitsForTap ? finishKnown(purchase) : record(purchase))
      if (sale && !waitsForTap && !purchase.recorded) tellApproved(purchase)
      if (!sale && !waitsForTap && isLeftOver(purchase)) {
        book.offerToAll(purchase)
        $flash.keep('info', `"${purchase.name}" is paid for but not used. You can use it for another team.`)
      }
      return finishedCharges.has(purchase.transaction)
    } catch (reason) {
      log.warn(`${purchase.id} stays in the list:`, reason)
      // The team may have got the same on another device. Load the member again, so that they can use the purchase for
      // another team. Do this only once for each purchase, because it makes the app try again to record them all.
      if (isRefused(reason) && !unused.has(purchase.transaction)) await login.reload().catch(() => {})
      return false
    }
  }

  /** If the game has recorded this purchase, tells the store and returns the sale. Otherwise returns `undefined`. */
  async function finishKnown(purchase: Purchase): Promise<Sale | undefined> {
    const sale = await findSale(purchase)
    if (!sale) {
      // Older versions of the app have marked purchases that the game doesn't know. Offer them to the member again.
      if (purchase.recorded) book.markRecorded([purchase], false)
      return undefined
    }
    // Load the member's record first, so that the screens show the product as bought. Once the purchase is finished,
    // the store would sell it again.
    if (!purchase.recorded) await login.reload()
    await finish(purchase)
    return sale
  }

  /**
   * Lets the game record a purchase. Returns `undefined` if it has to wait for the next order or for the member's
   * choice of a team.
   */
  async function record(purchase: Purchase, team?: Pick<Team, 'id'>): Promise<Sale | undefined> {
    const known = await finishKnown(purchase)
    if (known) return known
    const sale = await recordPurchase(purchase, team)
    if (sale) await finish(purchase)
    return sale
  }

  /**
   * Tells the store that the member has got the product. Call this only if the game has recorded the purchase: the
   * store won't report it again. If the store doesn't answer now, the next check tells it again.
   */
  async function finish(purchase: Purchase): Promise<void> {
    book.markRecorded([purchase])
    const { productId: product, transaction: charge, receipt, quantity } = purchase
    try {
      await inTurn(async () => {
        // The app may have finished it in the background while the member was asked about it. Stores refuse a second
        // time.
        if (finishedCharges.has(charge)) return
        await billing.finish({ product, charge, receipt, quantity, canceled: false })
        finishedCharges.add(charge)
      })
      book.remove(purchase)
    } catch (reason) {
      log.warn(`${purchase.id} stays in the list:`, reason)
    }
  }

  return {
    name: source,
    maxQuantity: billing.maxQuantity,
    start,
    priceProducts,
    buy,
    refresh,
    knowPurchases,
    settle,
    rest,
    record,
  }
}

export type OwnStore = ReturnType<typeof createOwnStore>
