import type { Params } from '@/app/HttpService'
import { exchange, isRefused, ServiceError } from '@/app/request'
import { MINUTE } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { needsUpgradePackage } from '@/components/login/access'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { saleNumber } from '@/components/payment/money'
import type { Purchase, Receipt, Sale } from '@/components/payment/types'
import { emailOf, isKnownByPurchases, isUpgrade, needsNumber, usesPass, type OpenOrder } from './openOrder'
import { memberId, useOrderBook } from './OrderBook'
import { orderRequest } from './orderRequest'
import { findSale } from './recordPurchase'

/** What the game knows about an order whose reply got lost. */
export interface OrderOutcome {
  isRecorded: boolean
  /** The game's reply to the order. Missing if the app can't get it again. */
  receipt?: Receipt
  /** True if the payment for a new team is recorded but its name was refused, so there is no team yet. */
  lacksOnlyName?: boolean
  /**
   * True if the game hasn't recorded the order yet but may still do so: the request was slow, or the bank hasn't
   * answered. Until this is certain, the order must stay open and keep its number.
   */
  mayArrive?: boolean
}

/**
 * After this time, the game can't record an order any more. The app waits only 50 seconds for a reply, but the game and
 * the bank may need longer.
 */
const LATEST_ARRIVAL = 3 * MINUTE

const notRecorded: OrderOutcome = { isRecorded: false }

/**
 * Tells a member that an earlier order was recorded after all, so that they don't buy the same things twice. Somebody
 * else may read this, so it must not contain the e-mail address of the order.
 */
export function acceptedAfterAll(isOwnAccount = !!memberId(), sale?: Sale): string {
  const next = isOwnAccount
    ? 'Check it before you buy more.'
    : 'Sign in with the email address of that order to see your team.'
  const receipt = sale?.confirmation ? ` Confirmation #${saleNumber(sale.confirmation)}.` : ''
  return `Your last order was accepted after all.${receipt} ${next}`
}

/**
 * Tells a member who wants to buy something else that they might pay for both. The same order again is safe, since it has
 * the same number. With another e-mail address it isn't, because the number belongs to the first account.
 */
export const mayStillArrive = (isOwnAccount: boolean): string =>
  isOwnAccount
    ? 'Your last order may still be accepted. Order the same again, or wait three minutes.'
    : 'Your last order may still be accepted. Wait three minutes, or try again with the same email address.'

/** A new order for a team, and the data of its owner. Missing if the member isn't signing up now. */
interface SignUp {
  order: OpenOrder
  details: Params
}

/** Asks the game whether it has recorded an order. Rejects if the game doesn't answer. */
export async function findOutcome(order: OpenOrder, signUp?: SignUp): Promise<OrderOutcome> {
  // The phone's clock was set back since. Nobody knows how long ago the order was sent, so begin to wait anew.
  if (order.sent! > Date.now()) useOrderBook().waitAgain(order)
  const isRecent = Date.now() - order.sent! < LATEST_ARRIVAL
  const outcome = await askGame(order, signUp)
  const isKnown = outcome.isRecorded || outcome.lacksOnlyName
  // The game recognizes purchases, but only its reply tells whether it has refused the name of a new team.
  const isSafe = isKnownByPurchases(order) ? order.kind !== 'team' : !needsNumber(order) && !isUpgrade(order)
  return { ...outcome, mayArrive: !isKnown && !isSafe && isRecent }
}

async function askGame(order: OpenOrder, signUp?: SignUp): Promise<OrderOutcome> {
  const login = useLoginService()
  const details = signUp?.details
  const ownEmail = emailOf(login.getMember())
  const buyer = emailOf(details) ?? ownEmail
  // Older versions of the app saved orders without an e-mail address. Use the one of the person who tries again.
  const { email = buyer } = order
  const isSignedIn = !!order.member || ownEmail === email
  // The game repeats its reply to an order for a new team only if the request comes from the same account.
  const canRepeat = order.kind !== 'team' || (details && buyer === email)
  if (isKnownByPurchases(order)) {
    const outcome = await findSales(order.purchases!)
    if (order.kind !== 'team' || !outcome.isRecorded) return outcome
    if (!isSignedIn) return canRepeat ? repeatWithoutCard(order, details) : outcome
    if (hasNewTeam(order, login.getMember()?.teams)) return outcome
    // The app may have recorded a new season pass by itself. Then there is no team that only lacks a name.
    if (usesPass(order)) return canRepeat ? repeatWithoutCard(order, details) : notRecorded
    return { isRecorded: false, lacksOnlyName: true }
  }
  if (order.store === 'Web' && canRepeat) return repeatWithoutCard(order, details)
  // The same order again would use the member's season pass, though they want to pay now. So send the new order with the
  // number of the earlier one: the game either knows the number or refuses, because nobody has paid yet.
  if (usesPass(order) && canRepeat && signUp?.order.store)
    return repeatWithoutCard({ ...signUp.order, transaction: order.transaction }, details)
  if (!isSignedIn && email) return { isRecorded: await hasAccount(email) }
  if (!order.fantasybucks && order.kind !== 'team') return isUpgrade(order) ? findUpgrade(order) : notRecorded
  const { fantasybucks, teams } = await login.reload()
  const spent = (order.balance ?? 0) - fantasybucks
  if (order.kind !== 'team') return { isRecorded: spent > 0 }
  const isRecorded = hasNewTeam(order, teams)
  return { isRecorded, lacksOnlyName: !isRecorded && spent > 0 && spent === order.fantasybucks }
}

/** True if the member has got the team of this order since. They may have signed up others on the web site. */
const hasNewTeam = (order: OpenOrder, teams: Team[] = []): boolean =>
  teams.some(({ id, name }) => !order.teams?.includes(String(id)) && name === (order.teamname ?? name))

/**
 * Finds out about an upgrade that a season pass or a promo code has paid for. To send it again would carry it out, so
 * this happens only if the team has been upgraded already.
 */
async function findUpgrade(order: OpenOrder): Promise<OrderOutcome> {
  const login = useLoginService()
  await login.reload()
  return needsUpgradePackage(login.getTeam(order.team)) ? notRecorded : repeatWithoutCard(order)
}

/**
 * Asks the game about each purchase of an order, by the store's payment id. The order is recorded only if all of them
 * are, since the app may have recorded some purchases separately.
 */
async function findSales(purchases: Purchase[]): Promise<OrderOutcome> {
  const recorded: Purchase[] = []
  let receipt: Receipt | undefined
  for (const purchase of purchases) {
    const sale = await findSale(purchase)
    if (!sale) continue
    recorded.push(purchase)
    receipt ??= { sale }
  }
  // Load the member's record again. Offers and prices depend on it, and the purchases have changed it.
  if (recorded.length && memberId()) await useLoginService().reload()
  useOrderBook().markRecorded(recorded)
  return recorded.length === purchases.length ? { isRecorded: true, receipt } : notRecorded
}

/**
 * Sends the order again without a card. If the game has already recorded its transaction number, it repeats its
 * first reply. Otherwise it refuses, because it can't charge anybody without a card.
 */
async function repeatWithoutCard(order: OpenOrder, details?: Params): Promise<OrderOutcome> {
  const { url, data } = orderRequest(order)
  try {
    const reply = await exchange({ action: 'POST', url, data: { ...data, ...details } })
    if (reply.sale) return { isRecorded: true, receipt: reply as Receipt }
  } catch (reason) {
    if (!isRefused(reason)) throw reason
    if (reason.reply.sale) return { isRecorded: true, receipt: reason.reply as Receipt }
    return notRecorded
  }
  throw new ServiceError('Cannot access. Check network connection.', {}, 0)
}

/**
 * True if there is an account with this e-mail address. A visitor's account is created together with their first
 * team, so this tells whether their order was recorded.
 */
async function hasAccount(email: string): Promise<boolean> {
  const { sslUrl, source } = useSettingsService()
  try {
    const url = `${sslUrl}/javascript/checkauth.cgi`
    const { member } = await exchange({ action: 'POST', url, data: { source, email } })
    return !!member
  } catch (reason) {
    if (isRefused(reason)) return true
    throw reason
  }
}
