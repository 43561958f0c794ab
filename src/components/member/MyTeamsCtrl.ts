import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { MINUTE } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { prefetch } from '@/app/router'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { useUpdateService } from '@/components/notify/UpdateService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { continueUpdate } from '@/components/splash/visitorServices'
import { useTeamRows } from '@/components/team/useTeamRows'
import { checkDevice } from './checkDevice'
import { trackMyTeams } from './trackMyTeams'
import { useFeaturedNews } from './useFeaturedNews'
import { useMember } from './useMember'
import { useNotificationBell } from './useNotificationBell'

const log = logger('MyTeamsCtrl')

/** The first screen after signing in: the member's teams and news of popular golfers. */
export function MyTeamsCtrl() {
  const router = useRouter()
  const settings = useSettingsService()
  const login = useLoginService()
  const game = useGameService()
  const payment = usePaymentService()
  const frame = useMember()
  const { teams, config, member, newTeamAddress } = frame
  const { loadNews, ...featured } = useFeaturedNews()
  const { canNotify, isNotify, checkPush } = useNotificationBell()

  // ------------------------------------------------------------- the list

  const list = useTeamRows()
  const canAddTeam = computed(() => !!config.isRegistration && config.online)

  const hasTeams = computed(() => teams.value.length > 0)

  /**
   * The member has no team and can't sign one up here. That isn't known yet while the phone's store is starting, or the
   * calendar is missing.
   */
  const signsUpElsewhere = computed(() => {
    if (!game.isKnown()) return false
    const maySellHere = !!config.usePayment || !payment.knowsWays()
    return config.online && !hasTeams.value && !(config.isRegistration && maySellHere)
  })

  /** The "Add Team" button is hidden but will probably appear, so its space is kept free. */
  const mayAddLater = computed(() => {
    const isStarting = config.online && !config.usePayment && !signsUpElsewhere.value
    return !!config.isRegistration && (hasTeams.value ? !config.online : isStarting)
  })

  // ------------------------------------------------------------- each time the screen is entered

  const isInView = useInView()
  let checking = false

  onScreen({
    shown() {
      trackMyTeams()
      if (settings.started) void begin()
    },
  })
  listen('app:started', begin)
  listen('app:online', () => isInView() && startServices())
  listen('app:upgrade', () => useUpdateService().showPrompt())
  listen('event:unusedPurchase', () => void checkPurchases())

  async function begin(): Promise<void> {
    if (checking || !isInView()) return
    checking = true
    const ready = await checkDevice().finally(() => (checking = false))
    if (ready) startServices()
  }

  /** Starts the services that My Teams needs. None of them waits for another. */
  function startServices(): void {
    const age = Date.now() - (member.value?.lastChecked ?? 0)
    if (settings.online && login.isLoggedIn() && age >= MINUTE) void reload()
    void loadNews()
    if (payment.isInitialized()) void checkPurchases()
    else payment.init().catch((reason) => log.debug('[INIT] Payment:', reason))
    checkPush()
    continueUpdate()
    const updates = useUpdateService()
    if (updates.isReady() && updates.isInitialized() && !updates.isCompatible()) updates.showPrompt()
    // Load the code of the screens that a tap on a team opens.
    if (settings.online)
      prefetch('member.team', 'member.team.roster', 'member.team.boxscore', 'member.team.standings')
  }

  /** Loads the member's record again. Returns false when that failed. */
  async function reload(): Promise<boolean> {
    try {
      await login.reload()
      frame.checkTeams()
      return true
    } catch (reason) {
      if (!(reason instanceof Outdated)) log.warn('Member not loaded:', reason)
      return false
    }
  }

  async function checkPurchases(force = false): Promise<void> {
    if (!isInView() || !payment.getPending().length) return
    // Load this code late, as few members ever need it.
    const { askToSetUp, findPaidEntry } = await import('./paidRegistration')
    if (!(await findPaidEntry(frame, force))) return
    // Ask only if the member is still on this screen.
    if (isInView() && (await askToSetUp())) void router.push(newTeamAddress.value)
  }

  // ------------------------------------------------------------- pull to refresh

  async function doRefresh(): Promise<void> {
    $flash()
    if (!(await reload())) return
    checkPush()
    void checkPurchases(true)
    trackMyTeams()
    await Promise.all([loadNews(true), login.untilStandings()])
    if (!settings.debug) return
    const { useRateAppService } = await import('@/components/notify/RateAppService')
    void useRateAppService().promptForRating(true)
  }

  return {
    config,
    list,
    hasTeams,
    signsUpElsewhere,
    mayAddLater,
    canAddTeam,
    newTeamAddress,
    canNotify,
    isNotify,
    ...featured,
    doRefresh,
  }
}
