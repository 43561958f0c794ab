import { computed, ref, watch, type Ref } from 'vue'
import { quantityOf } from '@/components/payment/money'
import { findTrades, type Offers } from '@/components/payment/offers/offersFor'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Choice } from '@/components/payment/types'

interface Situation {
  /** Number of pending trades. */
  pending: number
  /** True if all trades are free at the moment. */
  isFree: boolean
  /**
   * The number of prepaid trades. It includes trades that were bought in a phone's store but that the game hasn't
   * recorded yet.
   */
  prepaid: number
  /** The number of free trade certificates that this team can use. */
  certificates: number
}

/** What the member has tapped. For trades to buy, only the offer's id is kept, so that the price is never old. */
interface Tapped {
  means?: Choice['means']
  trades?: string
  quantity?: number
  /** The situation at the tap. */
  before?: Situation
}

/** The member's choice of how to pay for pending trades. */
export function usePaymentChoice(offers: Ref<Offers | undefined>, situation: () => Situation) {
  const tapped = ref<Tapped>({})
  // Once no golfer is being replaced, forget the chosen pack. Otherwise the member would buy it with their next trade.
  watch(
    () => situation().pending,
    (pending) => pending || (tapped.value = {}),
    { flush: 'sync' },
  )

  /** The member's own choice while it makes sense. Otherwise the cheapest way to pay. */
  const choice = computed<Choice>(() => {
    const { pending, isFree, prepaid, certificates } = situation()
    const { means, trades, quantity, before } = tapped.value
    const isEnough = prepaid >= pending
    if (!pending) return {}
    if (isFree && !before?.isFree) return { means: 'free' }
    // Trades may arrive after the tap: from another device, or after a parent's approval. If they are enough, use them.
    // Otherwise the member would buy them twice.
    if (trades && !(isEnough && prepaid > before!.prepaid))
      return { trades: findTrades(offers.value, trades), quantity }
    if (means === 'free' && isFree) return { means }
    if (certificates && (means === 'tradecert' || !isEnough)) return { means: 'tradecert' }
    return isEnough ? { means: 'prepaid' } : {}
  })

  const choose = (means?: Choice['means']) => void (tapped.value = { means, before: situation() })
  const chooseTrades = (trades: string, quantity?: number) =>
    void (tapped.value = { trades, quantity, before: situation() })

  /**
   * Returns the choice for an order. Throws if the member would have too few trades, even with those that they buy: some
   * stores sell only one trade at a time, and the member must not pay for one if two are pending.
   */
  function order(): Choice {
    const { pending, isFree, prepaid } = situation()
    const { trades } = choice.value
    if (!trades) return choice.value
    // `prepaid` includes trades from the phone's store that the game hasn't recorded yet. They won't be bought again.
    const isBought = usePaymentService().findPurchase(trades.sku)
    const bought = isBought ? 0 : (trades.count ?? 0) * quantityOf(choice.value, trades)
    if (!isFree && prepaid + bought < pending)
      throw new Error('Not enough trades available. Add more, or cancel a trade.')
    return choice.value
  }

  return { choice, choose, chooseTrades, order }
}
