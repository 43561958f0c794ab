import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useRateAppService } from '@/components/notify/RateAppService'
import { saleNumber } from '@/components/payment/money'

/** Confirmation numbers that the member has already seen. Their screens may be shown again, for example by a tap on a tab. */
const confirmed = new Set<string>()

/**
 * After a purchase, the next screen's address ends with a confirmation number. Shows this number once, and then asks
 * the member to rate the app. `home` is the screen's address without the number. Returns true if there is a number.
 */
export function useConfirmationNumber(home: string, show: (number: string) => void): boolean {
  const { confirmation = '' } = usePlace().params
  // A link from outside may contain any text. It must not speak as the app.
  const isNumber = /^(\d+-)?\d+$/.test(confirmation)
  onScreen({
    shown() {
      if (!isNumber) return
      // A bookmark or a reload must not confirm the purchase again. The screen stays as it is.
      window.history.replaceState({ ...window.history.state, current: home }, '', `#${home}`)
      if (confirmed.has(confirmation)) return
      confirmed.add(confirmation)
      show(saleNumber(confirmation))
      setTimeout(useRateAppService().promptForRating, 750)
    },
  })
  return isNumber
}
