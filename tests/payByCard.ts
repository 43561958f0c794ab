import { onTestFinished } from 'vitest'
import { watch } from 'vue'
import { cardQuestion, type CardFields } from '@/components/payment/cards/askForCard'

/** A card that the stand-in game service accepts. */
export const card: CardFields = {
  creditcardname: 'Mary Smith',
  creditcardnumber: '4111111111111111',
  creditcardtype: 'VS',
  creditcardexp: '0539',
  creditcardverif: '111',
}

/** From now on, enters the card whenever the app asks for one. Call the returned function to stop before the test ends. */
export function payByCard(): () => void {
  const stop = watch(cardQuestion, (question) => question?.answer(card))
  onTestFinished(stop)
  return stop
}
