import type { Params } from '@/app/HttpService'
import { exchange, ServiceError } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { costs, emailOf, type OpenOrder } from '@/components/payment/orders/openOrder'
import { memberId, useOrderBook } from '@/components/payment/orders/OrderBook'
import { orderRequest } from '@/components/payment/orders/orderRequest'
import { findSale } from '@/components/payment/orders/recordPurchase'
import type { Purchase, Recorded } from '@/components/payment/types'

/** Nobody has heard of it yet, and might buy the same once more. */
export function acceptedAfterAll({ email }: OpenOrder): string {
  const next = memberId() ? 'Check it before you buy more.' : `Sign in as ${email} to see your team.`
  return `Your last order was accepted after all. ${next}`
}

/** The server has said no. Anything else may have been recorded all the same. */
export const isRefusal = (reason: unknown): reason is ServiceError =>
  reason instanceof ServiceError && reason.refused && !!reason.reply.error

/**
 * What became of an order whose reply never came: the reply to it, true when only its traces tell, false when it
 * wasn't recorded. Rejects while that can't be found out.
 */
export async function outcomeOf(order: OpenOrder, details?: Params): Promise<Recorded | boolean> {
  if (order.purchases?.length) return saleOf(order.purchases)
  // Orders from before the app wrote it down are taken for those of whoever tries again.
  const { email = emailOf(details) } = order
  // A number counts for the account that it was sent with.
  const canRepeat = order.kind !== 'team' || (details && emailOf(details) === email)
  if (order.store === 'Web' && canRepeat) return repeatWithoutCard(order, details)
  if (!order.member && email) return hasAccount(email)
  if (!costs(order) && order.kind !== 'team') return false
  const { fantasybucks, teams = [] } = await useLoginService().reload()
  if (order.kind === 'team') return teams.some(({ id }) => !order.teams?.includes(String(id)))
  return fantasybucks < (order.balance ?? 0)
}

/** The game's books know an order by what the store has charged for it. */
async function saleOf(purchases: Purchase[]): Promise<Recorded | false> {
  for (const purchase of purchases) {
    const sale = await findSale(purchase)
    if (sale) return { sale }
  }
  return false
}

/** The same number gets the first reply; where there was none, nobody is charged without a card. */
async function repeatWithoutCard(order: OpenOrder, details?: Params): Promise<Recorded | false> {
  const { url, data } = orderRequest(order)
  try {
    const reply = await exchange({ action: 'POST', url, data: { ...data, ...details } })
    if (reply.sale) return reply as Recorded
  } catch (reason) {
    if (isRefusal(reason)) return false
    if (!(reason instanceof ServiceError) || !reason.refused) throw reason
  }
  throw new ServiceError('Cannot access. Check network connection.', {}, 0)
}

/** A visitor's account is opened with his team, or not at all. Without the password nobody learns more of it. */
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

/** Orders from an earlier run of the app: nobody waits for them any more. */
export async function clearUp(): Promise<void> {
  const book = useOrderBook()
  const email = useLoginService().getMember()?.email?.toLowerCase()
  for (const order of book.leftOrders()) {
    // A visitor's waits until he signs in, or signs up once more.
    if (!order.member && order.email !== email) continue
    const isAccepted = order.sent && (await outcomeOf(order))
    // The record that the phone has kept is older: by that, the same would have to be bought again.
    if (isAccepted) {
      await useLoginService().reload()
      book.markRecorded(order.purchases ?? [])
    }
    // The member may have begun another one meanwhile.
    if (book.busy || !book.leftOrders().includes(order)) continue
    book.close(order)
    if (isAccepted && costs(order)) $flash.info(acceptedAfterAll(order))
  }
}
