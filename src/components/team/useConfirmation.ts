import { usePlace } from '@/app/usePlace'
import { $flash, own } from '@/components/flash'
import { useConfirmationNumber } from '@/components/payment/checkout/useConfirmationNumber'
import { useRegistrationService } from '@/components/reg/RegistrationService'

/**
 * Shows a confirmation if the lineup was just saved. Returns true in that case, so that the screen shows no other
 * notice.
 */
export const useConfirmation = (): boolean =>
  useConfirmationNumber(usePlace().address.replace(/\/confirm\/.*/, ''), (number) => {
    const text = own`Saved. Confirmation #${number}`
    // After a sign-up, the new team exists, but its first lineup may have failed to save. Show those errors, too.
    const { getErrors, clearErrors } = useRegistrationService()
    const errors = getErrors().map((text) => ({ level: 'error' as const, text }))
    $flash([{ level: 'success', text, isKept: true }, ...errors])
    clearErrors()
  })
