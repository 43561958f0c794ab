import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useRateAppService } from '@/components/notify/RateAppService'
import { saleNumber } from '@/components/payment/money'

/** Numbers that were told in this run. A tab returns to the address with the number again and again. */
const told = new Set<string>()

/**
 * A screen to which a sale or a saved lineup leads has the number of it in its address, and tells it once: a good
 * moment to ask for a rating, too. True on such a screen.
 */
export function useConfirmationNumber(tell: (number: string) => void): boolean {
  const { confirmation } = usePlace().params
  onScreen({
    shown() {
      // The way back leads here again, and so does a reload.
      if (!confirmation || told.has(confirmation) || window.history.state?.isTold) return
      told.add(confirmation)
      window.history.replaceState({ ...window.history.state, isTold: true }, '')
      tell(saleNumber(confirmation))
      setTimeout(useRateAppService().promptForRating, 750)
    },
  })
  return !!confirmation
}
