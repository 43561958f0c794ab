import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { bridge } from '@/bridge'
import { useUpdateService } from '@/components/notify/UpdateService'

const log = logger('Startup')

/** In ms. If new page content is waiting, the app restarts within this time. */
const RESTART_WITHIN = 2000

/**
 * Starts push messages and the icon's menu. The phone keeps the message or menu entry that opened the app until a service
 * listens.
 */
export function startPhoneServices(): void {
  const { push, quickActions } = bridge()
  if (!push && !quickActions) return
  listen('push:messages', async (message, team) => {
    const { countPushed } = await import('@/components/team/messages/countPushed')
    await countPushed(message, team)
  })
  listen('app:started', () => {
    // Before a restart no service may listen, or the restarted app would miss the message.
    setTimeout(start, useUpdateService().hasPending() ? RESTART_WITHIN : 0)
  })
}

/** Call this when the first screen has appeared. Otherwise the phone returns to the original page content. */
export function reportReady(): void {
  bridge()
    .updates?.ready()
    .catch((reason) => log.warn('[UPDATE] Not taken for ready:', reason))
}

async function start(): Promise<void> {
  const [{ usePushNotifyService }, { useQuickActionService }] = await Promise.all([
    import('@/components/notify/PushNotifyService'),
    import('@/components/notify/QuickActionService'),
  ])
  usePushNotifyService()
  await useQuickActionService()
    .init()
    .catch(() => {})
}
