import { useLoginService } from '@/components/login/LoginService'
import { chosen, quantityOf, titleOf, totals } from '@/components/payment/money'
import { emailOf, type OpenOrder } from '@/components/payment/orders/openOrder'
import { choiceFields } from '@/components/payment/orders/orderRequest'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { CheckoutRequest, Choice } from '@/components/payment/types'

/**
 * Copies what the member has chosen, so that later changes on the screen don't change the order. Throws if they can't
 * pay for it.
 */
export function freezeOrder({ kind, team, store, details }: CheckoutRequest, choice: Choice): OpenOrder {
  const member = useLoginService().getMember()
  const way = store ?? usePaymentService().getAvailable()[0]
  const { price, fantasybucks } = totals(choice, way)
  if (fantasybucks > (member?.fantasybucks ?? 0)) throw new Error('Not enough Fantasy Bucks available')
  // The phone's store may have become unavailable since the member opened the screen.
  if (price > 0 && !usePaymentService().isEnabled(way ?? '')) throw new Error('')
  const items = chosen(choice, way)
    .filter((offer) => offer.price > 0)
    .map((offer) => ({
      id: offer.sku,
      title: titleOf(offer),
      quantity: quantityOf(choice, offer),
    }))
  return {
    kind,
    member: member?.id === undefined ? undefined : String(member.id),
    email: emailOf(details),
    team: team && String(team.id),
    teamname: details?.teamname as string | undefined,
    store: price > 0 ? way : undefined,
    items,
    fields: JSON.parse(JSON.stringify(choiceFields(kind, choice, price > 0 ? way : undefined))),
    fantasybucks,
  }
}

/** Returns what the member has now. If that changes after an order, the game has recorded the order. */
export function currentHoldings(): Pick<OpenOrder, 'balance' | 'teams'> {
  const { fantasybucks, teams } = useLoginService().getMember() ?? {}
  return { balance: fantasybucks, teams: teams?.map(({ id }) => String(id)) }
}
