import { computed, reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { tell } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { channelChoices, storeChoices } from '@/components/notify/push/channelChoices'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { useMessagesService } from '@/components/team/messages/MessagesService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

const log = logger('NotifySettingsCtrl')

/** ms to wait after a change, so that several are sent together. */
const UPLOAD_AFTER = 5000

/** Turns notifications on and off, and chooses their topics. */
export function NotifySettingsCtrl() {
  const router = useRouter()
  const settings = useSettingsService()
  const login = useLoginService()
  const push = usePushNotifyService()

  /** The member's choice, until the phone and the server have carried it out. */
  const wanted = ref<boolean>()
  const config = reactive({
    enabled: computed(() => wanted.value ?? push.isEnabled()),
    /** The phone and the server are changing the setting. */
    saving: false,
    isLoggedIn: false,
    /** League messages are blocked for this member. */
    isDisabled: false,
  })
  /** Whether each topic is on. */
  const notifications = reactive<Record<string, boolean>>({})
  /** Shows how to allow notifications in the phone's settings. */
  const isRefused = ref(false)

  let timer: ReturnType<typeof setTimeout> | undefined

  // ------------------------------------------------------------- each time the screen is entered

  onScreen({
    entering() {
      readMember()
      if (!push.canInitialize()) void router.replace('/member/settings')
      else if (!push.isInitialized()) {
        push.init().catch((reason) => log.warn('[INIT] Notifications:', reason))
      }
    },
    shown: () => track(),
  })
  listen('event:login', readMember)

  function readMember(): void {
    config.isLoggedIn = login.isLoggedIn()
    config.isDisabled = useMessagesService().isDisabled()
    Object.assign(notifications, channelChoices())
  }

  // ------------------------------------------------------------- switching

  async function activate(on: boolean): Promise<void> {
    wanted.value = on
    if (config.saving) return
    clearTimeout(timer)
    config.saving = settings.online
    await push.enable(on)
    config.saving = false
    // The member has tapped the switch again meanwhile.
    if (wanted.value !== on) return activate(!on)
    if (!settings.online) return void (wanted.value = undefined)
    track(on ? 'enabled' : 'disabled')
    if (!on || push.isRegistered()) return void (wanted.value = undefined)
    if (push.isRefused()) return void (isRefused.value = true)
    await tell('Push Notifications', 'Cannot enable Notifications at this time.\nPlease try again later.')
    await giveUp()
  }

  /** Turns notifications off again, since the phone doesn't provide them. */
  async function giveUp(): Promise<void> {
    isRefused.value = false
    await push.disable()
    wanted.value = undefined
  }

  function saveChanges(channel: string, on: boolean): void {
    notifications[channel] = on
    storeChoices(notifications)
    clearTimeout(timer)
    timer = setTimeout(upload, UPLOAD_AFTER)
  }

  async function upload(): Promise<void> {
    try {
      await push.register()
      track('subscribe')
    } catch (reason) {
      // The changes are sent at the next launch.
      log.warn('Error sending settings:', reason)
    }
  }

  function track(what = ''): void {
    const id = login.getMember()?.id
    const location = `/myaccount/${id ? `${id}/` : ''}notify/${what}`
    useAnalyticsService().trackView({ location, title: 'App Messages' })
  }

  return { config, notifications, isRefused, activate, giveUp, saveChanges }
}
