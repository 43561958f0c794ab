import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useRateAppService } from '@/components/notify/RateAppService'
import { saleNumber } from '@/components/payment/money'

/**
 * A screen to which a sale or a saved lineup leads has the number of it in its address, and tells it once: a good
 * moment to ask for a rating, too. True on such a screen.
 */
export function useConfirmationNumber(tell: (number: string) => void): boolean {
  const { confirmation } = usePlace().params
  onScreen({
    shown() {
      // The way back leads here again, and so does a reload.
      if (!confirmation || window.history.state?.isTold) return
      window.history.replaceState({ ...window.history.state, isTold: true }, '')
      tell(saleNumber(confirmation))
      setTimeout(useRateAppService().promptForRating, 750)
    },
  })
  return !!confirmation
}
