import { grouped } from '@/app/numbers'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { money, quantityOf, totals, totalText } from '@/components/payment/money'
import type { Attempt, Choice } from '@/components/payment/types'

type Asked = Pick<Attempt, 'kind' | 'wanted' | 'store' | 'direct' | 'trades'>

/**
 * Asks the member to confirm an order, unless the card form or the phone's store will ask anyway. Returns false if
 * they decline.
 */
export async function confirmOrder(request: Asked): Promise<boolean> {
  const { kind, wanted, store, direct, trades = [] } = request
  if (wanted.means === 'tradecert' && trades.length < 4 && !useGameService().isPlayoffs()) {
    const text =
      'You are about to use a Free Trade Certificate, which allows you to change most or all of the players on ' +
      'your roster at one time.\n\nBecause of its special value, we recommend that you use this certificate when ' +
      'you need to overhaul your roster (75% or more), or consider saving it for the playoffs when your roster ' +
      'may need quite a few changes to stay under the playoff salary cap.'
    return agrees('Verify Trade Certificate', text, 'Use Cert')
  }
  const { price, fantasybucks } = totals(wanted, store)
  if (!direct || kind === 'trades' || price > 0) return true
  if (kind === 'upgrade') return agrees('Confirm Upgrade', 'Are you sure you want to upgrade this team?')
  if (kind === 'team') {
    const team = fantasybucks ? `a team for ${grouped(fantasybucks)} Fantasy Bucks` : 'a FREE team'
    return agrees('Confirm Team', `Are you sure you want to sign up ${team}?`)
  }
  return agrees('Confirm Purchase', `Are you sure you want to purchase\n${tradesAndPrice(wanted)}?`)
}

/**
 * Asks the member to confirm the trades. The phone's store has already charged them, but the new lineup isn't saved
 * yet.
 */
export const confirmTrades = (trades: string[]): Promise<boolean> =>
  agrees('Verify Trades', `Are you sure you want to make the following trades?${listed(trades)}`, 'Confirm')

async function agrees(title: string, text: string, ok = 'OK'): Promise<boolean> {
  return (await ask({ title, text, choices: { cancel: 'Cancel', ok } })) === 'ok'
}

/** Describes what the member buys, for example "10 trades for $25" or "20 trades for 6,000 Fantasy Bucks". */
function tradesAndPrice(choice: Choice): string {
  const { trades } = choice
  if (!trades) return 'this'
  const quantity = quantityOf(choice, trades)
  const price = trades.fantasybucks
    ? `${grouped(trades.fantasybucks)} Fantasy Bucks`
    : money(trades.price * quantity, trades.currency)
  return `${counted(quantity * (trades.count ?? 1))} for ${price}`
}

/** Returns the question that the member answers before their card is charged. */
export function cardQuestionText({ kind, wanted, store, trades = [] }: Asked): string {
  const count = wanted.trades ? quantityOf(wanted, wanted.trades) * (wanted.trades.count ?? 0) : 0
  const isForTrades = !wanted.package && !wanted.addons?.length
  const action = !isForTrades
    ? `${kind === 'team' ? 'register' : 'upgrade'} this team`
    : count
      ? `purchase ${counted(count)}`
      : 'make this purchase'
  const question = `Are you sure you want to ${action} with your credit card`
  const about = trades.length ? ` and make the following trades?${listed(trades)}` : '?'
  return `${question}${about}\n\nTotal: ${totalText(totals(wanted, store))}`
}

const counted = (trades: number) => `${grouped(trades)} trade${trades === 1 ? '' : 's'}`
const listed = (trades: string[]) => `\n${trades.map((trade) => `\n• ${trade}`).join('')}`
