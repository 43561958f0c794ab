import { computed, ref, watch, type Ref } from 'vue'
import { findTrades, type Offers } from '@/components/payment/offers/offersFor'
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

/** The member's choice of how to pay for pending trades. */
export function usePaymentChoice(
  offers: Ref<Offers | undefined>,
  situation: () => Situation,
  isSaving: Ref<boolean>,
) {
  /**
   * If the member wants to buy trades, this has only the offer's id. The price is looked up when needed, so it is
   * never old.
   */
  const chosen = ref<{ means?: Choice['means']; trades?: string; quantity?: number }>({})

  const choice = computed<Choice>(() => {
    const { means, trades, quantity } = chosen.value
    return trades ? { trades: findTrades(offers.value, trades), quantity } : { means }
  })
  const isChosen = computed(() => !!choice.value.means || !!choice.value.trades)

  const choose = (means: Choice['means']) => void (chosen.value = { means })
  const chooseTrades = (trades: string, quantity?: number) => void (chosen.value = { trades, quantity })

  /** Chooses the cheapest way to pay when the screen opens. An earlier choice stays if it is still possible. */
  function chooseDefault(): void {
    const { pending, isFree, prepaid, certificates } = situation()
    const { means, trades } = chosen.value
    if (isFree) choose('free')
    else if (trades || (means === 'tradecert' && certificates)) return
    else if (prepaid >= pending) choose('prepaid')
    else choose(certificates ? 'tradecert' : undefined)
  }

  /** Call this after trades were bought. The next tap on "Pay" then uses them instead of buying more. */
  const chooseBought = () => choose(situation().isFree ? 'free' : 'prepaid')

  /**
   * Trades that were bought earlier may arrive late, for example after a parent's approval. If they are enough,
   * choose them. Otherwise the member would buy them twice.
   */
  function noticeArrivals(prepaidBefore: number): void {
    const { pending, prepaid } = situation()
    if (choice.value.means || prepaid <= prepaidBefore || prepaid < pending) return
    chooseBought()
  }
  watch(
    () => situation().prepaid,
    (_, before) => !isSaving.value && noticeArrivals(before),
  )

  return { choice, isChosen, choose, chooseTrades, chooseDefault, chooseBought, noticeArrivals }
}
