import { cents } from '@/app/readers'
import { skuFor } from '@/components/payment/catalogue'
import { chosen, quantityOf } from '@/components/payment/money'
import type { Choice } from '@/components/payment/types'
import type { Sold } from '../local/phone/store'
import { limits, terms } from '../local/service/data/catalogue'
import type { Sale, SaleItem, World } from '../local/service/types'
import { isRegistration, isUpgrade, lineupPeriod, tradingPeriod } from '../local/service/world/calendar'
import { CAP, costOf, lineupOf } from '../local/service/world/lineups'
import { isBelowComplete } from '../local/service/world/orders'
import { ledgerKey } from '../local/service/world/payment'
import { teamsOf } from '../local/service/world/records'
import type { BuyingScreen } from './buyingScreens'

/** A tap on a pay button. The member agrees to what the screen shows, and to nothing else. */
export interface Tap {
  member: number
  /** All taps for the same wish of a member have the same number. */
  round: number
  screen: BuyingScreen
  /** The products that the member has chosen, as the game names them in its sales. */
  wanted: string[]
  /** The total on the screen. */
  shown: Amount
  spent: Amount
  /** True if the game had recorded this order before the tap. Then the member must not read that it was refused. */
  wasRecorded: boolean
  /** True if the member has answered "Cancel" when the app asked whether to buy. */
  hasDeclined?: boolean
  /** How often they have answered "Buy Again", although an earlier purchase may still be approved. */
  buysAgain: number
  /** Why the member would buy trades for nothing. */
  pointless?: string
  /** True if the member has too few trades for their golfers, maybe because they have used those from an earlier tap. */
  needsTrades?: boolean
}

interface Amount {
  price: number
  fantasybucks: number
}

/** A product that a member has paid, or has got for nothing, for example with a promo code. */
interface Charge {
  tap: Tap
  sku: string
  /** The payment id of the phone's store. Missing if the game has sold the product. */
  id?: string
}

/**
 * Writes down everything that the members get and pay. `complaints` lists what they would complain about at their bank.
 * `sold` returns the purchases in the phone's store.
 */
export function openBankStatement(world: World, sold: () => Sold[], tell: (text: string) => void) {
  const charges: Charge[] = []
  const complaints: string[] = []
  const counted = { sales: world.sales.length, bucks: world.bucks.length }

  function complain(text: string): void {
    complaints.push(text)
    tell(`COMPLAINT: ${text}`)
  }

  const soldAs = ({ id }: Charge) => sold().find(({ charge }) => charge === id)
  const inRound = (round: number) =>
    charges.filter((one) => one.tap.round === round && !soldAs(one)?.canceled)
  const isRecorded = ({ sku, id }: Charge) => !id || world.ledger.has(ledgerKey(sku, id))

  /** True if the game has recorded this product, which the member has bought in the phone's store. */
  const hasPurchase = (member: number, sku: string) =>
    charges.some((one) => one.id && one.tap.member === member && one.sku === sku && isRecorded(one))

  // ------------------------------------------------------------- taps

  function createTap(member: number, round: number, screen: BuyingScreen): Tap {
    const { price, fantasybucks } = screen.totals()
    const wanted = namesOf(screen.choice())
    const isIn = (sku: string) => inRound(round).some((one) => one.sku === sku && isRecorded(one))
    const tap: Tap = {
      member,
      round,
      screen,
      wanted,
      shown: { price, fantasybucks },
      spent: { price: 0, fantasybucks: 0 },
      wasRecorded: wanted.length > 0 && wanted.every(isIn) && hasLineup(screen),
      buysAgain: 0,
    }
    checkNeed(tap)
    return tap
  }

  /** True if the game has saved the trades of this order, or if there are none. */
  function hasLineup({ kind, team, lineup }: BuyingScreen): boolean {
    return kind !== 'trades' || `${lineup!()}` === `${lineupOf(world, String(team!.id), lineupPeriod(world))}`
  }

  /** Finds out whether the member needs the trades that they buy. Call this again if something changes after the tap. */
  function checkNeed(tap: Tap): void {
    const { member, screen } = tap
    const { team, trades, choice } = screen
    const { trades: pack } = choice()
    tap.pointless = undefined
    if (!trades || !pack) return
    const { pending, prepaid } = trades()
    // Without a connection to the phone's store, nobody can know what it has sold.
    const unrecorded = screen.ways().length ? unrecordedTrades(member) : 0
    const has = world.members.get(member)!.trades + unrecorded
    tap.needsTrades = has < pending
    if (tradingPeriod(world)?.free || world.teams.get(String(team!.id))?.code === 'U')
      tap.pointless = 'Trades are free.'
    else if (prepaid < pending && has >= pending) tap.pointless = `They have ${has} trades.`
    else if (has + pack.count! * quantityOf(choice(), pack) < pending)
      tap.pointless = `${pending} trades are pending.`
  }

  /** Counts the trades that the phone's store has sold to this member and that the game hasn't recorded yet. */
  function unrecordedTrades(member: number): number {
    const open = charges.filter((one) => one.tap.member === member && /^T/.test(one.sku) && !isRecorded(one))
    return open.reduce((sum, one) => {
      const { state, canceled, quantity } = soldAs(one)!
      return state === 'waiting' || canceled ? sum : sum + Number(one.sku.slice(1)) * quantity
    }, 0)
  }

  /** Call this with the notices that the member reads after a tap that has bought nothing. */
  function checkNotices({ wasRecorded }: Tap, notices: string): void {
    const isUnknown = /connection|no data|game canceled/i.test(notices)
    const isDenied =
      /error/.test(notices) && !isUnknown && !/accepted|approved|stands|salary cap/.test(notices)
    if (wasRecorded && isDenied) complain(`The game had recorded the order, but they read: ${notices}`)
  }

  // ------------------------------------------------------------- payments

  /** Adds a product to the statement. `isPaid` is true if the phone's store has charged for the order before. */
  function add(charge: Charge, price: number, fantasybucks = 0, isPaid = false): void {
    const { tap, sku, id } = charge
    const { round, screen, wanted, shown, spent } = tap
    // While a purchase waits for an approval, the member may get the same for nothing, for example with a promo code.
    const mayFollow = (one: Charge) => !id && !price && soldAs(one)?.state === 'waiting'
    const before = inRound(round).filter((one) => one.sku === sku && !mayFollow(one))
    const problems = {
      'after they had declined': tap.hasDeclined,
      'but not wanted': !wanted.includes(sku),
      twice: before.length > tap.buysAgain && !tap.needsTrades,
      [`for nothing: ${tap.pointless}`]: tap.pointless,
      'but the golfers cost too much': !isPaid && costOf(world, screen.lineup?.() ?? []) > CAP,
    }
    for (const [problem, applies] of Object.entries(problems))
      if (applies) complain(`${sku} ${id ?? ''} was charged ${problem}`)
    charges.push(charge)
    spent.price = cents(spent.price + price)
    spent.fantasybucks += fantasybucks
    if (spent.price > shown.price || spent.fantasybucks > shown.fantasybucks)
      complain(`They pay ${JSON.stringify(spent)}, but the screen showed ${JSON.stringify(shown)}`)
  }

  /** Call this when the phone's store has sold something. */
  function addPurchase(tap: Tap | undefined, sku: string, price: number, id: string): void {
    if (!tap) return complain(`${sku} ${id} was charged without a tap`)
    add({ tap, sku, id }, price)
    const reason = whyRefused(world, tap, sku)
    if (reason) complain(`${sku} ${id} was charged, but the game must refuse it: ${reason}`)
  }

  /** Call this when the game has carried out a request. `tap` is the one that has led to it. */
  function addSales(tap?: Tap): void {
    const sales = world.sales.slice(counted.sales)
    const bucks = world.bucks.slice(counted.bucks).reduce((sum, { amount }) => sum - amount, 0)
    Object.assign(counted, { sales: world.sales.length, bucks: world.bucks.length })
    for (const sale of sales) {
      const fromStore = [...world.ledger].flatMap(([key, one]) => (one === sale ? key.split('|')[0]! : []))
      const items = sale.items.filter(({ sku }) => !fromStore.includes(sku))
      if (!items.length || isVain(sale, bucks)) continue
      if (!tap) return complain(`Sale ${sale.id} was made without a tap`)
      for (const item of items) {
        const price = Number(item.price) * item.quantity
        add({ tap, sku: nameOf(item) }, price, item === items[0] ? bucks : 0, fromStore.length > 0)
      }
      // The game may have recorded a part of the order before.
      const has = [
        ...sale.items.map(nameOf),
        ...inRound(tap.round).flatMap((one) => (isRecorded(one) ? one.sku : [])),
      ]
      const missing = tap.wanted.filter((sku) => !has.includes(sku) && !hasPurchase(tap.member, sku))
      if (missing.length) complain(`Sale ${sale.id} lacks ${missing}`)
    }
  }

  /** True if the game has refused the name of a team that costs nothing. Then nobody has paid or got anything. */
  const isVain = ({ teamid, total, items }: Sale, bucks: number) =>
    !world.teams.has(teamid!) && !Number(total) && !bucks && !items.some(({ id }) => id === 'seasonpass')

  return {
    complaints,
    complain,
    createTap,
    checkNeed,
    checkNotices,
    addPurchase,
    addSales,
    /** True if the game has recorded something that was charged in this round. */
    hasRecorded: (round: number) => inRound(round).some(isRecorded),
    hasPurchase,
    /** Returns the tap that has bought this in the phone's store. */
    tapOf: (id: string) => charges.find((one) => one.id === id)!.tap,
  }
}

/** The game has no SKU for the use of a season pass. */
const nameOf = ({ sku, id }: SaleItem): string => sku || id

/** Lists the products that the member has chosen, as the game names them in its sales. */
export const namesOf = (choice: Choice): string[] =>
  chosen(choice).flatMap(({ kind, count, sku, id, isPass }) => [
    kind === 'trades' ? skuFor('T', count!) : sku || id,
    // The new team for which somebody buys a season pass uses the pass.
    ...(isPass ? ['seasonpass'] : []),
  ])

/** Returns why the game can't give this product to the member now. A phone's store would charge for it all the same. */
function whyRefused(world: World, { member, screen }: Tap, sku: string): string | false {
  const { kind, team } = screen
  const owner = world.members.get(member)!
  const held = world.teams.get(String(team?.id))
  if (kind === 'trades' && !tradingPeriod(world)) return 'Trading is closed.'
  if (sku.startsWith('T')) return false
  if (kind === 'team') {
    if (!isRegistration(world)) return 'Sign-ups are closed.'
    if (sku === 'R100048' && owner.pass) return 'They have a season pass.'
    return teamsOf(world, owner).length >= limits.teams && 'They have all teams.'
  }
  if (!isUpgrade(world)) return 'Upgrades are closed.'
  if (held?.member !== member) return 'The team is not theirs.'
  if (sku === 'A0014') return held.protected && 'The team has it.'
  if (terms.blocked.includes(owner.state)) return 'They live in the wrong state.'
  return !isBelowComplete(held) && 'The team has it.'
}
