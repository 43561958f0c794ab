import { computed, ref, watch, type Ref } from 'vue'
import { findTrades, type Offers } from '@/components/payment/offers/offersFor'
import type { Choice } from '@/components/payment/types'

interface Situation {
  /** Number of pending trades. */
  pending: number
  /** Every trade is free now. */
  isFree: boolean
  /** Prepaid trades, including those that a store has sold and the game hasn't recorded yet. */
  prepaid: number
  /** Free trade certificates that this team can use. */
  certificates: number
}

/** The member's choice of how to pay for the pending trades. */
export function usePaymentChoice(
  offers: Ref<Offers | undefined>,
  situation: () => Situation,
  isSaving: Ref<boolean>,
) {
  /** Trades to buy are kept by the offer's id: price and offer are always the present ones. */
  const chosen = ref<{ means?: Choice['means']; trades?: string; quantity?: number }>({})

  const choice = computed<Choice>(() => {
    const { means, trades, quantity } = chosen.value
    return trades ? { trades: findTrades(offers.value, trades), quantity } : { means }
  })
  const isChosen = computed(() => !!choice.value.means || !!choice.value.trades)

  const choose = (means: Choice['means']) => void (chosen.value = { means })
  const chooseTrades = (trades: string, quantity?: number) => void (chosen.value = { trades, quantity })

  /** On entering: the cheapest way to pay, unless an earlier choice can stay. */
  function chooseDefault(): void {
    const { pending, isFree, prepaid, certificates } = situation()
    const { means, trades } = chosen.value
    if (isFree) choose('free')
    else if (trades || (means === 'tradecert' && certificates)) return
    else if (prepaid >= pending) choose('prepaid')
    else choose(certificates ? 'tradecert' : undefined)
  }

  /** Trades were bought: the next tap uses them and buys no more. */
  const chooseBought = () => choose(situation().isFree ? 'free' : 'prepaid')

  /** After a late approval, for example, the same button would buy the trades a second time. */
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
