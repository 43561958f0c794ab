import { nextTick, reactive, shallowRef } from 'vue'
import { broadcast } from '@/app/events'

/** The data of a payment card, as the server expects it. Send it only with the order that the card pays for. */
export interface CardFields {
  creditcardname: string
  creditcardnumber: string
  /** Brand of the card: VS (Visa), MC (Mastercard), AX (American Express) or DS (Discover). */
  creditcardtype: string
  /** The month and year in which the card expires, as MMYY. */
  creditcardexp: string
  creditcardverif: string
}

const noCard = () => ({ name: '', number: '', expiration: '', code: '' })

/**
 * The card that the member is typing. The app forgets it as soon as the window closes: somebody else may open it next.
 * Never save or log it.
 */
export const typedCard = reactive(noCard())
const forgetCard = () => void Object.assign(typedCard, noCard())

interface CardQuestion {
  /** A name to begin with. Most people pay with a card of their own. */
  name?: string
  /** The text of the button that pays, such as "Upgrade Team". */
  button: string
  /** The question that the member has to confirm before the card is charged. */
  question: string
  answer(card?: CardFields): void
}

/** The order that waits for a card. While this is set, `App.vue` shows the card window. */
export const cardQuestion = shallowRef<CardQuestion>()

/**
 * Opens the card window. Resolves with the card, or with `undefined` if the member closes the window. If `isPossible`
 * rejects, the window closes at once, so that nobody types a card for nothing.
 */
export function askForCard(
  question: Omit<CardQuestion, 'answer'>,
  isPossible?: Promise<unknown>,
): Promise<CardFields | undefined> {
  return new Promise((resolve, reject) => {
    const asked: CardQuestion = {
      ...question,
      answer(card) {
        if (cardQuestion.value === asked) {
          cardQuestion.value = undefined
          // Wait until the window has been drawn for the last time. It would show empty, red fields while it closes.
          void nextTick(forgetCard)
        }
        resolve(card)
      },
    }
    cardQuestion.value = asked
    typedCard.name = question.name ?? ''
    isPossible?.catch((reason) => {
      if (cardQuestion.value !== asked) return
      reject(reason)
      asked.answer()
      broadcast('order:stopped')
    })
  })
}
