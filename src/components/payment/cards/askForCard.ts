import { reactive, shallowRef } from 'vue'

/** A payment card in the server's request fields. Only the order that it pays may contain it. */
export interface CardFields {
  creditcardname: string
  creditcardnumber: string
  /** VS, MC, AX or DS. */
  creditcardtype: string
  /** MMYY */
  creditcardexp: string
  creditcardverif: string
}

const noCard = () => ({ name: '', number: '', expiration: '', code: '' })

/** The card that the member has typed. Kept in memory for another try; never store or log it. */
export const typedCard = reactive(noCard())
export const forgetCard = () => void Object.assign(typedCard, noCard())

interface CardQuestion {
  /** Text of the button, such as "Upgrade Team". */
  button: string
  /** The member confirms this question before the card is charged. */
  question: string
  answer(card?: CardFields): void
}

/** The present question. While there is one, `App.vue` shows the card window. */
export const cardQuestion = shallowRef<CardQuestion>()

/** Opens the card window. Resolves with undefined if the member closes it. */
export function askForCard(question: Omit<CardQuestion, 'answer'>): Promise<CardFields | undefined> {
  return new Promise((resolve) => {
    cardQuestion.value = {
      ...question,
      answer(card) {
        cardQuestion.value = undefined
        resolve(card)
      },
    }
  })
}
