import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { bridge } from '@/bridge'
import { useUpdateService } from '@/components/notify/UpdateService'

const log = logger('Startup')

/** By then the app has begun anew with the page that waits, or won't. */
const SWITCH = 2000

/**
 * What the member opened the app with, a message or an action of the home screen, waits with the phone until
 * somebody listens. Whoever signs out or in takes the phone's messages along from the first moment.
 */
export function followPhone(): void {
  const { push, quickActions } = bridge()
  if (!push && !quickActions) return
  listen('push:messages', async (message, team) => {
    const { countPushed } = await import('@/components/team/messages/countPushed')
    await countPushed(message, team)
  })
  listen('app:started', () => {
    // The page that takes over would never hear of it.
    setTimeout(start, useUpdateService().hasPending() ? SWITCH : 0)
  })
}

/** Called when the first screen stands. Without this word the phone goes back to the page that it came with. */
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
