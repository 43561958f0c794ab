import { SINGLE_TRADE, type Product } from '../data/catalogue'
import { Refusal, type Member, type Sale, type SaleItem, type Team, type World } from '../types'
import { DAY, LAST, hasEnded, isUpgrade, now } from './calendar'
import { chargeCard, storeOrders, type StoreOrder } from './payment'

/**
 * The rules for orders. An order first changes copies of the member and the team. They replace the real records only
 * if everything is accepted, so a refused order changes nothing.
 */

/** One product in an order. */
export interface Line {
  product: Product
  quantity: number
  /** The price for all pieces together, in dollars. `bucks` is the price in Fantasy Bucks. */
  price: number
  bucks: number
  /** True if the order is accepted even if the member can't get this product. */
  optional?: boolean
}

export interface Order {
  member: Member
  /** The team that gets the products. Missing if they are for the member, such as a season pass. */
  team?: Team
  /** True for a new team. It may buy an entry package, even if upgrades are closed. */
  isNew?: boolean
  lines: Line[]
  /** The fields of the request, including the payment and the transaction number. */
  params: URLSearchParams
  /** The promo code that has changed a price in this order. */
  promo?: string
  /** True if the order may contain no products. */
  mayBeEmpty?: boolean
  /**
   * Throws if the order isn't allowed. Gets the member and the team as they would be after the order. Not called for
   * a repeated order.
   */
  verify?: (draft: Draft) => void
}

export interface Draft {
  member: Member
  team?: Team
  isNew: boolean
}

interface Granted extends Line {
  /** Identifies a purchase from a phone's store. Missing if the product wasn't bought there. */
  key?: string
}

export function line(product: Product, quantity = 1): Line {
  return { product, quantity, price: product.price * quantity, bucks: product.bucks ?? 0 }
}

export function settle(world: World, order: Order): Sale {
  const { member, team, params } = order
  const stores = storeOrders(params)
  const draft: Draft = { member: { ...member }, team: team && { ...team }, isNew: order.isNew ?? false }
  const granted = linesOf(world, order, stores).filter((line) => grant(world, draft, line))
  if (!granted.length && !order.mayBeEmpty) return recorded(world, stores)
  order.verify?.(draft)
  checkPayment(member, granted, params)

  // The order is accepted: replace the real records with the changed copies.
  Object.assign(member, draft.member)
  if (team) Object.assign(team, draft.team)
  for (const { product, bucks } of granted) {
    if (bucks) moveBucks(world, member, -bucks, `${product.name} purchased`)
  }
  const sale = nextSale(world, {
    total: total(granted.map(({ price }) => price)).toFixed(2),
    promo: order.promo,
    teamid: team?.id,
    transaction: params.get('transaction') ?? undefined,
    items: granted.map(saleItem),
  })
  for (const { key } of granted) if (key) world.ledger.set(key, sale)
  return sale
}

/**
 * Returns all products that were ordered, and all that a phone's store has sold. The latter are already paid for, so
 * the member gets them even if the form doesn't name them.
 */
function linesOf(world: World, { lines }: Order, stores: StoreOrder[]): Granted[] {
  const isSold = (line: Line) => line.price > 0 && stores.some(({ product }) => product === line.product)
  const asked = new Set(lines.filter(isSold).map(({ product }) => product))
  const sold = stores
    .filter(({ key }) => !world.ledger.has(key))
    .map((one) => ({ ...soldLine(one), optional: !asked.has(one.product), key: one.key }))
  return [...lines.filter((line) => !isSold(line)), ...sold].sort(inOrder)
}

/**
 * Returns the earlier sale if the game has already recorded this order. It can only know that if everything was
 * bought in a phone's store.
 */
export function recordedOrder(world: World, params: URLSearchParams): Sale | undefined {
  const stores = params.get('payment') === 'appstore' ? storeOrders(params) : []
  const sales = stores.map(({ key }) => world.ledger.get(key))
  return sales.every(Boolean) ? sales[0] : undefined
}

/**
 * Returns the earlier sale for an order without new products. That is a repeated order, which gets the same reply.
 */
function recorded(world: World, stores: StoreOrder[]): Sale {
  const sale = stores.flatMap(({ key }) => world.ledger.get(key) ?? [])[0]
  if (!sale) throw new Refusal('There is nothing in this order.')
  return sale
}

function checkPayment(member: Member, lines: Granted[], params: URLSearchParams): void {
  const bucks = total(lines.map((line) => line.bucks))
  if (bucks > member.fantasybucks) throw new Refusal('Not enough Fantasy Bucks available.')
  const due = total(lines.filter(({ key }) => !key).map(({ price }) => price))
  if (due > 0) chargeCard(params)
}

/**
 * Returns a product with the price that the phone's store has charged. For single trades, the price tells how many
 * were sold.
 */
function soldLine({ product, amount }: StoreOrder): Line {
  const quantity = product.sku === SINGLE_TRADE ? Math.max(1, Math.round(amount / product.price)) : 1
  return { product, quantity, price: amount, bucks: 0 }
}

/** Products are added in this order. Packages come first, because add-ons and certificates depend on them. */
const RANKS = ['pass', 'use of pass', 'entry', 'upgrade', 'protection', 'trades']

function inOrder(a: Line, b: Line): number {
  const rank = ({ product, optional }: Line) => RANKS.indexOf(product.kind) + (optional ? 0.5 : 0)
  return rank(a) - rank(b)
}

function total(amounts: number[]): number {
  return Math.round(amounts.reduce((sum, amount) => sum + amount, 0) * 100) / 100
}

// ---------------------------------------------------------------- what a product changes

/**
 * Adds a product to the copies of the member and the team, and returns true. If that isn't possible, refuses the
 * order, unless the product is optional.
 */
function grant(world: World, draft: Draft, line: Line): boolean {
  const problem = obstacle(world, draft, line.product)
  if (!problem) apply(world, draft, line)
  else if (!line.optional) throw new Refusal(problem)
  return !problem
}

function obstacle(world: World, { member, team, isNew }: Draft, { kind }: Product): string | false {
  if (kind === 'trades') return false
  if (team && !isNew && !isUpgrade(world)) return 'Team upgrades are not available at this time.'
  if (kind === 'pass') return !!member.pass && 'You already hold a season pass.'
  if (!team) return 'Choose a team first.'
  const { code } = team
  switch (kind) {
    case 'entry':
      return !(isNew && !code) && 'This package is for new teams.'
    case 'use of pass':
      if (!member.pass || member.pass.used) return 'You have no season pass to use.'
      return !(isNew ? !code : isBelowComplete(team)) && 'This team is complete already.'
    case 'upgrade':
      return !isBelowComplete(team) && 'This team is complete already.'
    case 'protection':
      if (team.protected) return 'This team has Benchsafe already.'
      return ['', 'A', 'D'].includes(code) && 'Benchsafe is not available for this team.'
  }
}

/** True if the team can buy an upgrade. */
export function isBelowComplete({ code }: Team): boolean {
  return ['A', 'B', 'D', 'R', 'S'].includes(code)
}

/** True if the team can buy Benchsafe later. New teams can buy it with any package. */
export function hasLiveStatistics({ code }: Team): boolean {
  return ['C', 'M', 'H', 'U', 'R'].includes(code)
}

function apply(world: World, { member, team }: Draft, { product, quantity }: Line): void {
  const { kind, code = '' } = product
  if (kind === 'trades') member.trades += product.trades! * quantity
  if (kind === 'pass') member.pass = { used: 0, renew: false, expires: now(world) + 365 * DAY }
  if (!team || kind === 'pass' || kind === 'trades') return
  if (kind === 'protection') {
    team.protected = true
    // Benchsafe protects the team from the current period on. Earlier periods keep their points.
    team.protectedSince = world.periods.find(({ number }) => !hasEnded(world, number))?.number ?? LAST
    member.trades += 5
    return
  }
  team.code = code
  if (kind === 'use of pass') {
    team.enteredWithPass = true
    member.pass = { ...member.pass!, used: member.pass!.used + 1 }
  }
  const certificates = code === 'S' ? 1 : ['C', 'M', 'H'].includes(code) ? (member.pass ? 4 : 2) : 0
  team.certificates += certificates
}

// ---------------------------------------------------------------- sales and balances

/** Remembers a sale. The app names it in its next request, which saves the lineup that was paid for. */
export function keepReceipt(world: World, member: Member, sale: Sale): void {
  world.receipts.set(`${member.id}|${sale.id}`, sale)
}

export function receiptOf(world: World, member: Member, sale: string | null): Sale | undefined {
  return world.receipts.get(`${member.id}|${sale}`)
}

/** Adds a sale to the game. It gets the next id and confirmation number. */
export function nextSale(world: World, facts: Partial<Sale> = {}): Sale {
  const count = world.sales.length
  const sale: Sale = {
    id: 812345 + count,
    total: '0.00',
    promo: '',
    transaction: '',
    confirmation: `40-${String(123 + count).padStart(6, '0')}`,
    items: [],
    ...withoutGaps(facts),
  }
  world.sales.push(sale)
  return sale
}

function withoutGaps<T extends object>(facts: T): T {
  return Object.fromEntries(Object.entries(facts).filter(([, value]) => value !== undefined)) as T
}

const GROUPS: Record<string, string> = { protection: 'Add-on', trades: 'Trades', pass: 'Season Pass' }

function saleItem({ product, quantity, price }: Line): SaleItem {
  const { id, sku, name, kind } = product
  const category = `Golf: ${GROUPS[kind] ?? 'Package'}`
  return { id, sku, name, category, price: (price / quantity).toFixed(2), quantity }
}

/** Adds to a member's Fantasy Bucks, or takes from them. Always use this function, so that the history adds up. */
export function moveBucks(world: World, member: Member, amount: number, headline: string): void {
  member.fantasybucks += amount
  world.bucks.push({
    member: member.id,
    id: String(1 + Math.max(600_000, ...world.bucks.map(({ id }) => Number(id)))),
    amount,
    balance: member.fantasybucks,
    headline,
    date: now(world),
  })
}
