import type { Params } from '@/app/HttpService'
import { exchange, ServiceError } from '@/app/request'
import { MINUTE } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService, type Team } from '@/components/login/LoginService'
import type { Purchase, Receipt } from '@/components/payment/types'
import { emailOf, isFree, type OpenOrder } from './openOrder'
import { memberId, useOrderBook } from './OrderBook'
import { orderRequest } from './orderRequest'
import { findSale } from './recordPurchase'

/** What became of an order whose reply never arrived. */
export interface OrderOutcome {
  isRecorded: boolean
  /** The reply to the order, if the game can still give it. */
  receipt?: Receipt
  /** The game has recorded the payment of a new team, but refused its name: there is no team yet. */
  isPaid?: boolean
  /** Not recorded, but it is too early to be sure: a slow request may still reach the game. */
  mayArrive?: boolean
}

/** The app waits 50 seconds for a reply. The game may take longer to work on the request. */
const LATEST_ARRIVAL = 3 * MINUTE

const notRecorded: OrderOutcome = { isRecorded: false }

/**
 * For members who don't know of their order yet and might buy the same things again. Another visitor may read it, so it
 * doesn't name the e-mail address of the order.
 */
export function acceptedAfterAll(isOwnAccount = !!memberId()): string {
  const next = isOwnAccount
    ? 'Check it before you buy more.'
    : 'Sign in with the email address of that order to see your team.'
  return `Your last order was accepted after all. ${next}`
}

/** For visitors who have changed their e-mail address: the transaction number protects only the former account. */
export const MAY_STILL_ARRIVE =
  'Your last order may still be accepted. Wait three minutes, or try again with the same email address.'

/** The game refused the order. After any other failure it may have recorded the order all the same. */
export const isRefusal = (reason: unknown): reason is ServiceError =>
  reason instanceof ServiceError && reason.refused && !!reason.reply.error

/** Asks the game whether it has recorded an order. Rejects if the game doesn't answer. */
export async function findOutcome(order: OpenOrder, details?: Params): Promise<OrderOutcome> {
  const login = useLoginService()
  // Orders of older app versions have no e-mail address: they count as orders of whoever tries again.
  const { email = emailOf(details) } = order
  const isSignedIn = !!order.member || emailOf(login.getMember()) === email
  // The game looks for a transaction number only in the account that sent it.
  const canRepeat = order.kind !== 'team' || (details && emailOf(details) === email)
  if (order.purchases?.length) {
    const outcome = await findSales(order.purchases)
    if (order.kind !== 'team' || !outcome.isRecorded) return outcome
    if (!isSignedIn) return canRepeat ? repeatWithoutCard(order, details) : outcome
    return hasNewTeam(order, login.getMember()?.teams) ? outcome : { isRecorded: false, isPaid: true }
  }
  if (order.store === 'Web' && canRepeat) return repeatWithoutCard(order, details)
  if (!isSignedIn && email) {
    const isRecorded = await hasAccount(email)
    const isLate = Date.now() - (order.sent ?? 0) > LATEST_ARRIVAL
    return { isRecorded, mayArrive: !isRecorded && !isLate && order.store === 'Web' }
  }
  if (isFree(order) && order.kind !== 'team') return notRecorded
  const { fantasybucks, teams } = await login.reload()
  if (order.kind === 'team') return { isRecorded: hasNewTeam(order, teams) }
  return { isRecorded: fantasybucks < (order.balance ?? 0) }
}

const hasNewTeam = (order: OpenOrder, teams: Team[] = []): boolean =>
  teams.some(({ id }) => !order.teams?.includes(String(id)))

/**
 * The game knows sales by the number under which a store has charged. It may have recorded some of the purchases on
 * their own: the order is recorded only if all of them are.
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
  // Offers and prices go by the member's record, which has to show what the purchases have brought.
  if (recorded.length && memberId()) await useLoginService().reload()
  useOrderBook().markRecorded(recorded)
  return recorded.length === purchases.length ? { isRecorded: true, receipt } : notRecorded
}

/**
 * The game answers a transaction number that it knows with its first reply. It refuses an unknown one, since an order
 * without a card can't be charged.
 */
async function repeatWithoutCard(order: OpenOrder, details?: Params): Promise<OrderOutcome> {
  const { url, data } = orderRequest(order)
  try {
    const reply = await exchange({ action: 'POST', url, data: { ...data, ...details } })
    if (reply.sale) return { isRecorded: true, receipt: reply as Receipt }
  } catch (reason) {
    if (!(reason instanceof ServiceError) || !reason.refused) throw reason
    if (reason.reply.sale) return { isRecorded: true, receipt: reason.reply as Receipt }
    if (isRefusal(reason)) return notRecorded
  }
  throw new ServiceError('Cannot access. Check network connection.', {}, 0)
}

/** A visitor's account is opened together with the first team. Asking for it without a password tells nothing else. */
async function hasAccount(email: string): Promise<boolean> {
  const { sslUrl, source } = useSettingsService()
  try {
    const url = `${sslUrl}/javascript/checkauth.cgi`
    const { member } = await exchange({ action: 'POST', url, data: { source, email } })
    return !!member
  } catch (reason) {
    if (isRefusal(reason)) return true
    throw reason
  }
}
