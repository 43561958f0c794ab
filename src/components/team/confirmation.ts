import { usePlace } from '@/app/place'
import { onScreen } from '@/app/screen'
import { $flash, own } from '@/components/flash'
import { useRateAppService } from '@/components/notify/RateAppService'
import { saleNumber } from '@/components/payment/money'
import { useRegistrationService } from '@/components/reg/RegistrationService'

/**
 * A screen to which a sale or a saved lineup leads has the number of it in its address, and tells it once. True on
 * such a screen: it has nothing else to say.
 */
export function useConfirmation(): boolean {
  const { confirmation } = usePlace().params
  onScreen({
    shown() {
      // The way back leads here again, and so does a reload.
      if (!confirmation || window.history.state?.isTold) return
      window.history.replaceState({ ...window.history.state, isTold: true }, '')
      const text = own`Saved. Confirmation #${saleNumber(confirmation)}`
      // A new team stands, though its first lineup may not.
      const { getErrors, clearErrors } = useRegistrationService()
      $flash([{ level: 'success', text }, ...getErrors().map((text) => ({ level: 'error' as const, text }))])
      clearErrors()
      setTimeout(useRateAppService().promptForRating, 750)
    },
  })
  return !!confirmation
}
