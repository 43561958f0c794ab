import { $flash, own } from '@/components/flash'
import { useConfirmationNumber } from '@/components/payment/checkout/useConfirmationNumber'
import { useRegistrationService } from '@/components/reg/RegistrationService'

/** Tells that the lineup was saved. True on a screen for that: it has nothing else to say. */
export const useConfirmation = (): boolean =>
  useConfirmationNumber((number) => {
    const text = own`Saved. Confirmation #${number}`
    // A new team stands, though its first lineup may not.
    const { getErrors, clearErrors } = useRegistrationService()
    $flash([{ level: 'success', text }, ...getErrors().map((text) => ({ level: 'error' as const, text }))])
    clearErrors()
  })
