import { logger } from '@/app/logger'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { useUpdateService } from '@/components/notify/UpdateService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'

const log = logger('SplashCtrl')

/** Starts a service without waiting for it. Each service ignores a second start. */
function begin(name: string, start: Promise<unknown>): void {
  start.catch((reason) => log.debug(`[INIT] ${name}: ${reason}`))
}

/** Starts the services that need a connection. */
export function startConnected(): void {
  begin('Payment', usePaymentService().init())
  const push = usePushNotifyService()
  if (push.shouldInitialize()) begin('Notifications', push.init())
}

/** Takes the next step of a page update, if there is one. */
export function continueUpdate(): void {
  const updates = useUpdateService()
  if (!updates.isReady()) return
  if (!updates.isInitialized()) updates.init()
  else if (updates.shouldCheck()) begin('Update check', updates.checkForUpdate())
  else if (updates.hasUpdate() && updates.canDownload()) begin('Update', updates.update())
}
