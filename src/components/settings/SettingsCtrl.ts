/*
 * Supplies the settings screen with the member's account, trades, notifications, theme and staff
 * options. Most values are computed from shared services; what is kept here is the row being
 * opened, the theme and the staff flag. Entering reads the flag and the theme again, starts
 * notifications if needed and looks for bought trades. A refresh loads the member first and goes
 * on to the rest only if that succeeds.
 */
import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { openTapped } from '@/app/openTapped'
import { sameId } from '@/app/readers'
import { Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash, own } from '@/components/flash'
import { useDisplayModeService } from '@/components/layout/DisplayModeService'
import { tell } from '@/components/layout/popup'
import { unreachableText } from '@/components/links/reachNetwork'
import { isStaff } from '@/components/login/isStaff'
import { useLoginService } from '@/components/login/LoginService'
import { useMember } from '@/components/member/useMember'
import { usePrepaidTrades } from '@/components/member/usePrepaidTrades'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { useConfirmationNumber } from '@/components/payment/checkout/useConfirmationNumber'
import { useTeamRows } from '@/components/team/useTeamRows'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useStaffSwitch } from './useStaffSwitch'

const log = logger('SettingsCtrl')

const NO_NETWORK = 'Network error. Check internet connection.'

/** Settings of the member and the app. Also shown after a purchase of trades. */
export function SettingsCtrl() {
  const router = useRouter()
  const settings = useSettingsService()
  const login = useLoginService()
  const { member, config, checkTeams, ...frame } = useMember()
  const teamList = useTeamRows()
  const { bought, isOnSale, checkTrades } = usePrepaidTrades()

  // While a purchase is being confirmed, `trades` leaves out `bought`, or the same trades could
  // count twice. With 20 in the record and 10 bought, it shows 20 instead of 30.
  const isConfirming = useConfirmationNumber('/member/settings', (number) => {
    $flash.keep('success', own`Trades added. Confirmation #${number}`)
  })

  // ------------------------------------------------------------- notifications

  const push = usePushNotifyService()
  const canNotify = computed(() => !!push.canInitialize())
  /** Without a token the phone gets no messages, though the member wants them. */
  const isNotify = computed(() => canNotify.value && push.isEnabled() && push.isRegistered())

  // Called on entering and after a refresh, so it has to do nothing once notifications are
  // initialized. A failure is only logged, and the screen works on without them.
  function startPush(): void {
    if (!canNotify.value || push.isInitialized() || !push.shouldInitialize()) return
    push.init().catch((reason) => log.info('[INIT] Notifications:', reason))
  }

  // ------------------------------------------------------------- the account

  const canPurchaseTrades = computed(
    () => config.online && isOnSale.value && (!frame.isReviewing.value || isDebug.value),
  )

  /** The row that shows a spinner until its screen is open. */
  const activated = ref<string | false>(false)

  // Marks the row before its address is opened, so that the spinner shows at once. Leaving the
  // screen clears the mark too.
  function view(name: string, address: string): void {
    activated.value = name
    openTapped(router, address, () => (activated.value = false))
  }

  // ------------------------------------------------------------- for the staff

  const display = useDisplayModeService()
  const isDebug = ref(false)
  const isDark = ref(false)
  // `isDark` changes only here, on entering and on `app:theme`. `setColorScheme` doesn't set it.
  const readTheme = () => void (isDark.value = display.getTheme() === 'dark')
  listen('app:theme', readTheme)

  // Sets both places: the ref is for this screen, while the diagnostics screen checks
  // `settings.debug` before it lets anybody in.
  function setDebug(on: boolean): void {
    settings.debug = isDebug.value = on
  }

  /** The member who saw this screen last. Staff options stay hidden from anybody who signs in after them. */
  let viewer: unknown
  // Compares with the member of the previous entry, so `viewer` may be replaced only afterwards.
  // In the other order the id would be compared with itself, and the options would show for the
  // next staff member to sign in.
  function readDebug(): void {
    const id = member.value?.id
    isDebug.value = settings.debug && isStaff() && sameId(viewer, id)
    viewer = id
  }

  // ------------------------------------------------------------- each time the screen is entered

  onScreen({
    entering() {
      readDebug()
      readTheme()
      startPush()
      void checkTrades()
    },
    shown() {
      if (!settings.online) void tellOffline()
      track()
    },
    left: () => (activated.value = false),
  })

  async function tellOffline(): Promise<void> {
    await tell('Network Error', unreachableText())
    // Asked again, because the connection may have come back while the message was open.
    if (!settings.isOnline()) $flash.untilOnline(NO_NETWORK)
  }

  function track(): void {
    const id = member.value?.id
    // Gives `/myaccount/900456/settings` for member 900456, and `/myaccount/settings` without a
    // member.
    const location = `/myaccount/${id ? `${id}/` : ''}settings`
    useAnalyticsService().trackView({ location, title: 'My Account' })
  }

  async function doRefresh(): Promise<void> {
    $flash()
    try {
      await login.reload()
    } catch (reason) {
      // The service tells the member when a sign-in has ended.
      if (!(reason instanceof Outdated)) log.warn('Member not loaded:', reason)
      // Ends the refresh after either kind of failure, so that teams and trades aren't checked for
      // a member who wasn't loaded.
      return
    }
    checkTeams()
    startPush()
    track()
    // Entering calls this without `true`. The refresh has to find trades that were bought on
    // another phone as well.
    await checkTrades(true)
  }

  return {
    member,
    config,
    ...frame,
    canNotify,
    isNotify,
    trades: computed(() => (member.value?.trades ?? 0) + (isConfirming ? 0 : bought.value)),
    canPurchaseTrades,
    activated,
    view,
    teamList,
    isStaff: computed(isStaff),
    isDebug,
    setDebug,
    tapUnseen: useStaffSwitch(() => setDebug(true)),
    isDark,
    setColorScheme: (dark: boolean) => display.setTheme(dark ? 'dark' : 'lite'),
    version: computed(() => settings.version),
    year: computed(() => useDateService().now().getFullYear()),
    doRefresh,
  }
}
