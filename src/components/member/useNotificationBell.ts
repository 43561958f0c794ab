import { ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { useMember } from './useMember'

const log = logger('MyTeamsCtrl')

/**
 * The bell on My Teams, which shows whether push messages are on. Also starts push messages, which may ask the member
 * for permission.
 */
export function useNotificationBell() {
  const { teams } = useMember()
  const push = usePushNotifyService()
  const settings = useSettingsService()
  const canNotify = ref(false)
  const isNotify = ref(false)

  function read(): boolean {
    const supported = teams.value.length > 0 && !!push.canInitialize()
    canNotify.value = supported || settings.debug
    isNotify.value = supported && push.isEnabled()
    return supported
  }

  function checkPush(): void {
    if (!read() || push.isInitialized() || !push.shouldInitialize()) return
    push
      .init()
      .catch((reason) => log.info('[INIT] Notifications:', reason))
      .finally(read)
  }

  listen('event:notify', checkPush)
  listen('app:online', checkPush)

  return { canNotify, isNotify, checkPush }
}
