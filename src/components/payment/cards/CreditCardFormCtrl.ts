import { ref } from 'vue'
import { logger } from '@/app/logger'
import { bridge } from '@/bridge'
import { $flash } from '@/components/flash'
import { ask } from '@/components/layout/popup'
import { cardQuestion, typedCard } from './askForCard'
import { brandCodes, brandOf, cardNumber, expiration } from './cardRules'

const log = logger('CreditCardFormCtrl')

/**
 * The form in which the member types or scans a payment card. The card goes to the order that called `askForCard`.
 */
export function CreditCardFormCtrl() {
  const canScan = ref(false)
  bridge()
    .cardScanner?.canScan()
    .then(
      (can) => (canScan.value = can),
      (reason) => log.warn('No card scanner:', reason),
    )

  async function scanCard(): Promise<void> {
    try {
      const { name, number, month, year, code } = await bridge().cardScanner!.scan()
      if (name) typedCard.name = name
      if (number) typedCard.number = cardNumber.parse(number)
      if (month && month <= 12 && year) typedCard.expiration = expiration.parse(`${month}/${year % 100}`)
      if (code) typedCard.code = code
    } catch (reason) {
      log.warn('Not scanned:', reason)
    }
  }

  /** Checks the brand of the card and asks the member to confirm the payment. Then passes the card to the order. */
  async function validate(): Promise<void> {
    $flash()
    const { name, number, expiration, code } = typedCard
    const type = brandOf(number)?.type ?? ''
    const brand = brandCodes[type]
    if (!brand) return $flash.error(`Declined. ${type} not accepted.`)
    const asked = cardQuestion.value
    if (!asked) return
    const answer = await ask({
      title: 'Verify Purchase',
      text: asked.question,
      choices: { cancel: 'Cancel', buy: 'Buy' },
      until: ['screen:changed', 'order:stopped'],
    })
    if (answer !== 'buy') return
    asked.answer({
      creditcardname: name,
      creditcardnumber: number,
      creditcardtype: brand,
      creditcardexp: expiration,
      creditcardverif: code,
    })
  }

  return { card: typedCard, canScan, scanCard, validate }
}
