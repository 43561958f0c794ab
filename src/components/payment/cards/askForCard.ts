import { reactive, shallowRef } from 'vue'

/** A payment card as the server reads it. It goes out with the order that it pays, and nowhere else. */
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

/** What has been typed. It stays for another try, and only here: no store, no log. */
export const typedCard = reactive(noCard())
export const forgetCard = () => void Object.assign(typedCard, noCard())

interface CardQuestion {
  /** Wording of the button: "Upgrade Team". */
  button: string
  /** Asked once the card is complete. */
  question: string
  answer(card?: CardFields): void
}

/** What the card window, which `App.vue` holds, is asked now. */
export const cardQuestion = shallowRef<CardQuestion>()

/** Lets the member enter a card and confirm the purchase; nothing when the window was closed. */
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
