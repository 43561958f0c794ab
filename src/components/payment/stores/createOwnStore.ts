import { broadcast } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge, type Billing, type Bought, type StoreProduct, type StorePurchase } from '@/bridge'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { findSale, recordPurchase } from '@/components/payment/orders/recordPurchase'
import type { Buyer, OrderItem, Product, Purchase, Sale } from '@/components/payment/types'

const log = logger('PaymentService')

/** The store's answer when it has sold nothing, or not yet. */
type Unsold = Exclude<Bought['outcome'], 'bought'>

/** The only app whose product names at Amazon don't begin with the app's id. */
const WITHOUT_NAME = 'com.qorvanta.football.razevivez'

/** The phone's store, with products and purchases as the game names them. Fetched only on phones that have one. */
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

  /** Takes over the store's prices. What the store doesn't have isn't on sale. */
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
      name,
      // The game counts in dollars.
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

  /** Waits for the operation before: stores mix up the answers to simultaneous ones. */
  function inTurn<T>(operation: () => Promise<T>): Promise<T> {
    const turn = last.then(operation)
    last = turn.catch(() => {})
    return turn
  }

  /** False on a phone that has no billing. Rejects when the store has no list of products now. */
  async function start(): Promise<boolean> {
    const names = getProducts().map(({ id }) => nameOf(id))
    const found = await inTurn(() => billing.start(names, delivered))
    shelf = found ?? []
    return !!found
  }

  const finishedCharges = new Set<string>()

  /** The store reports a purchase that was approved late, left from an earlier start, or refunded. */
  function delivered(sold: StorePurchase): void {
    const purchase = read(sold)
    if (!purchase) return log.warn('Unknown product:', sold.product)
    if (sold.canceled) book.remove(purchase)
    // The report may be older than the end of the purchase.
    else if (!finishedCharges.has(sold.charge)) book.add(purchase)
    void settle()
  }

  /** Writes a purchase down at once, so that it survives a crash. */
  async function buy({ id, quantity }: OrderItem, { member, team }: Buyer): Promise<Purchase | Unsold> {
    const noteAnswer = book.noteRequest({ id, source, member, team })
    const answer = await inTurn(() =>
      billing.buy(nameOf(id), Math.min(quantity, billing.maxQuantity), member),
    )
    if (answer.outcome === 'bought') return book.add(read(answer.purchase)!)
    log.info(`${id}: ${answer.outcome}`, answer.reason)
    noteAnswer(answer.outcome)
    return answer.outcome
  }

  let hasList = false

  /** Fetches the list of purchases once: the app may have crashed right after the last one, and must not repeat it. */
  const knowPurchases = async (): Promise<void> => (hasList ? undefined : refresh())

  /** Replaces the list of purchases by the store's own. */
  async function refresh(): Promise<void> {
    const sold = await inTurn(billing.unfinished)
    book.takeList(
      source,
      sold.filter(({ canceled }) => !canceled).flatMap((one) => read(one) ?? []),
    )
    hasList = true
  }

  // ------------------------------------------------------------- settling

  let settling: Promise<void> | undefined

  /**
   * Records whatever the game doesn't know yet, and finishes at the store what the game knows. Each call gets a run of its
   * own: the one under way may have failed on the connection that has just returned.
   */
  async function settle(): Promise<void> {
    await settling
    await (settling ??= settleAll().finally(() => (settling = undefined)))
  }

  /** For a new order: waits until no purchase is being recorded. */
  const rest = async () => void (await settling)

  /** Charges of purchases that only the member can use: for a new team, or for one of several. */
  const unused = new Set<string>()

  async function settleAll(): Promise<void> {
    let hasFinished = false
    const known = unused.size
    for (const purchase of book.own()) {
      if (book.busy || !settings.online || !login.isLoggedIn()) break
      if (purchase.source !== source) continue
      if (await finished(purchase)) hasFinished = true
      else if (!purchase.recorded) unused.add(purchase.transaction)
    }
    if (hasFinished) broadcast('event:consumed')
    if (unused.size > known) broadcast('event:unusedPurchase')
  }

  async function finished(purchase: Purchase): Promise<boolean> {
    // The member's next tap brings it to the game, unless it is there already and only the reply was lost.
    const waitsForTap = !purchase.recorded && book.isInOrder(purchase)
    try {
      return !!(await (waitsForTap ? finishKnown(purchase) : record(purchase)))
    } catch (reason) {
      log.warn(`${purchase.id} stays in the list:`, reason)
      return false
    }
  }

  /** The sale under which the game has recorded the purchase; undefined if it hasn't. */
  async function finishKnown(purchase: Purchase): Promise<Sale | undefined> {
    const sale = await findSale(purchase)
    if (!sale) return undefined
    // The member must see what the purchase has brought before the store can sell the product again.
    if (!purchase.recorded) await login.reload()
    await finish(purchase)
    return sale
  }

  /** Undefined if the purchase has to wait for the next order, or for the member's choice of a team. */
  async function record(purchase: Purchase, team?: Pick<Team, 'id'>): Promise<Sale | undefined> {
    const known = await finishKnown(purchase)
    if (known) return known
    const sale = await recordPurchase(purchase, team)
    if (sale) await finish(purchase)
    return sale
  }

  /** Only for what the game has recorded: the store never reports a finished purchase again. */
  async function finish(purchase: Purchase): Promise<void> {
    book.markRecorded([purchase])
    const { productId: product, transaction: charge, receipt, quantity } = purchase
    await inTurn(() => billing.finish({ product, charge, receipt, quantity, canceled: false }))
    finishedCharges.add(charge)
    book.remove(purchase)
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
