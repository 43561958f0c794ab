import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useRateAppService } from '@/components/notify/RateAppService'
import { saleNumber } from '@/components/payment/money'

/**
 * Confirmation numbers that the member has already seen. The address still contains them when the member returns to
 * the screen.
 */
const confirmed = new Set<string>()

/**
 * After a purchase, the next screen's address ends with a confirmation number. Shows this number once, and then asks
 * the member to rate the app. Returns true if the address has a number.
 */
export function useConfirmationNumber(show: (number: string) => void): boolean {
  const { confirmation } = usePlace().params
  onScreen({
    shown() {
      // `isTold` is set in the browser's history, so it also prevents a second notice after a reload.
      if (!confirmation || confirmed.has(confirmation) || window.history.state?.isTold) return
      confirmed.add(confirmation)
      window.history.replaceState({ ...window.history.state, isTold: true }, '')
      show(saleNumber(confirmation))
      setTimeout(useRateAppService().promptForRating, 750)
    },
  })
  return !!confirmation
}
