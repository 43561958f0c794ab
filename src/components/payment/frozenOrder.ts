import { useLoginService } from '@/components/login/LoginService'
import { chosen, quantityOf, totals } from './money'
import type { OpenOrder } from './OrderBook'
import { choiceFields } from './orderRequest'
import { usePaymentService } from './PaymentService'
import type { CheckoutRequest } from './types'

/** The choice as it is at the tap. Throws what the member can see for himself. */
export function freeze({ kind, team, choice, store }: CheckoutRequest): OpenOrder {
  const member = useLoginService().getMember()
  const { price, fantasybucks } = totals(choice, store)
  if (fantasybucks > (member?.fantasybucks ?? 0)) throw new Error('Not enough Fantasy Bucks available')
  const way = price > 0 ? (store ?? usePaymentService().getAvailable()[0]) : undefined
  // The screen offers it no more, and nothing has happened yet.
  if (price > 0 && !usePaymentService().isEnabled(way ?? '')) throw new Error('')
  const items = chosen(choice, store)
    .filter((offer) => offer.price > 0)
    .map((offer) => ({
      id: offer.sku,
      title: offer.title || offer.name.split(' - ')[0]!,
      price: offer.dollars,
      quantity: quantityOf(choice, offer),
    }))
  return {
    kind,
    member: member?.id === undefined ? undefined : String(member.id),
    team: team && String(team.id),
    store: way,
    items,
    fields: JSON.parse(JSON.stringify(choiceFields(kind, choice, way))),
    fantasybucks,
    balance: member?.fantasybucks,
    teams: member?.teams?.map(({ id }) => String(id)),
  }
}

/** The member wants the very same once more. */
export const isRepeat = (former: OpenOrder, order: OpenOrder): boolean => essence(former) === essence(order)

const essence = ({ kind, member, team, store, fields }: OpenOrder) =>
  JSON.stringify([kind, member, team, store, fields])

/** Takes money or Fantasy Bucks. */
export const costs = ({ store, fantasybucks }: OpenOrder): boolean => !!store || fantasybucks > 0

/**
 * A repeat would charge, or create a team, twice. A store's charge is known by its own number, a lineup by its
 * golfers.
 */
export const needsNumber = ({ kind, store, fantasybucks }: OpenOrder): boolean =>
  store === 'Web' || fantasybucks > 0 || kind === 'team'
