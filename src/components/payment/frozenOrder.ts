import type { Params } from '@/app/HttpService'
import { useLoginService } from '@/components/login/LoginService'
import { chosen, quantityOf, totals } from './money'
import type { OpenOrder } from './OrderBook'
import { choiceFields } from './orderRequest'
import { usePaymentService } from './PaymentService'
import type { CheckoutRequest } from './types'

/** The choice as it is at the tap. Throws what the member can see for himself. */
export function freeze({ kind, team, choice, store, details }: CheckoutRequest): OpenOrder {
  const member = useLoginService().getMember()
  const way = store ?? usePaymentService().getAvailable()[0]
  const { price, fantasybucks } = totals(choice, way)
  if (fantasybucks > (member?.fantasybucks ?? 0)) throw new Error('Not enough Fantasy Bucks available')
  // A store may have closed since the screen was drawn.
  if (price > 0 && !usePaymentService().isEnabled(way ?? '')) throw new Error('')
  const items = chosen(choice, way)
    .filter((offer) => offer.price > 0)
    .map((offer) => ({
      id: offer.sku,
      title: offer.title || offer.name.split(' - ')[0]!,
      quantity: quantityOf(choice, offer),
    }))
  return {
    kind,
    member: member?.id === undefined ? undefined : String(member.id),
    email: emailOf(details),
    team: team && String(team.id),
    store: price > 0 ? way : undefined,
    items,
    fields: JSON.parse(JSON.stringify(choiceFields(kind, choice, price > 0 ? way : undefined))),
    fantasybucks,
    balance: member?.fantasybucks,
    teams: member?.teams?.map(({ id }) => String(id)),
  }
}

/** Whose account a new team belongs to. */
export const emailOf = (details?: Params): string | undefined =>
  details?.email ? String(details.email).toLowerCase() : undefined

/** The member wants the very same once more. */
export const isRepeat = (former: OpenOrder, order: OpenOrder): boolean => essence(former) === essence(order)

const essence = ({ kind, email, team, store, fields }: OpenOrder) =>
  JSON.stringify([kind, email, team, store, fields])

/** Takes money or Fantasy Bucks. */
export const costs = ({ store, fantasybucks }: OpenOrder): boolean => !!store || fantasybucks > 0

/**
 * A repeat would charge, or create a team, twice. A store's charge is known by its own number, a lineup by its
 * golfers.
 */
export const needsNumber = ({ kind, store, fantasybucks }: OpenOrder): boolean =>
  store === 'Web' || fantasybucks > 0 || kind === 'team'
