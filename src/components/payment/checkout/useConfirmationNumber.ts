import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useRateAppService } from '@/components/notify/RateAppService'
import { saleNumber } from '@/components/payment/money'

/** Numbers already shown in this run: the tabs lead back to the address with the number. */
const told = new Set<string>()

/**
 * After a sale or a saved lineup, the address of the next screen ends in the confirmation number. Shows the number once,
 * and then asks for a rating of the app. Returns true if the address has a number.
 */
export function useConfirmationNumber(tell: (number: string) => void): boolean {
  const { confirmation } = usePlace().params
  onScreen({
    shown() {
      // The number may have been shown before a reload.
      if (!confirmation || told.has(confirmation) || window.history.state?.isTold) return
      told.add(confirmation)
      window.history.replaceState({ ...window.history.state, isTold: true }, '')
      tell(saleNumber(confirmation))
      setTimeout(useRateAppService().promptForRating, 750)
    },
  })
  return !!confirmation
}
