import { useSettingsService } from '@/app/settings/SettingsService'
import { ServiceError } from '@/app/request'
import { usePaymentService } from './PaymentService'

/**
 * Starts the ways to pay if none works yet. Rejects if that needs a connection: nobody knows then what this device can
 * sell.
 */
export async function startPayment(): Promise<void> {
  const payment = usePaymentService()
  if (payment.getAvailable().length || !useSettingsService().started) return
  await payment.init().catch(() => undefined)
  if (!payment.getAvailable().length && !useSettingsService().online)
    throw new ServiceError('Not connected.', {}, 0)
}
