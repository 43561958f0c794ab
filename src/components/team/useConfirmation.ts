import { $flash, own } from '@/components/flash'
import { useConfirmationNumber } from '@/components/payment/checkout/useConfirmationNumber'
import { useRegistrationService } from '@/components/reg/RegistrationService'

/**
 * Shows that the lineup was saved. Returns true on the address that exists for this, where no other notice should
 * appear.
 */
export const useConfirmation = (): boolean =>
  useConfirmationNumber((number) => {
    const text = own`Saved. Confirmation #${number}`
    // The new team exists, though saving its first lineup may have failed.
    const { getErrors, clearErrors } = useRegistrationService()
    $flash([{ level: 'success', text }, ...getErrors().map((text) => ({ level: 'error' as const, text }))])
    clearErrors()
  })
