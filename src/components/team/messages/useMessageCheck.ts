import { ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useBackOff } from '@/app/backOff'
import { MINUTE } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { useMessagesService } from './MessagesService'

const log = logger('TeamCtrl')

const BASE = 15 * MINUTE

/**
 * Checks for unread league messages while `isShown` is true. Their number appears on the Messages tab and on the
 * app's icon.
 */
export function useMessageCheck(isShown: () => boolean) {
  const router = useRouter()
  const messages = useMessagesService()
  const unread = ref(0)

  const check = useBackOff({
    base: BASE,
    fresh: BASE,
    // The reply's counts reach `MessagesService` by an event, so ignore the result.
    ask: () => void messages.updateTotals().catch((reason) => log.info('No message counts:', reason)),
    watched: (quiet) =>
      /\bmessages\b/.test(router.currentRoute.value.path) || (quiet > MINUTE && quiet <= 15 * MINUTE),
    allowed: isShown,
  })

  function readUnread(): void {
    if (!isShown()) return
    unread.value = messages.getUnread()
    const push = usePushNotifyService()
    if (unread.value && push.isEnabled()) void push.badge(unread.value)
  }

  readUnread()
  if (useSettingsService().online) {
    messages.queue().catch((reason) => log.warn('Message actions still wait:', reason))
  }

  listen('event:newMessages', () => {
    readUnread()
    check.changed()
    check.next(true)
  })
  // Check more often while the message screens are open.
  watch(
    () => router.currentRoute.value.path,
    () => void check.run(true),
  )

  return { unread, nextMessageCheck: check.next }
}
