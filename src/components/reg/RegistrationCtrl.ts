import { computed, provide, reactive, watch } from 'vue'
import { useRouter } from 'vue-router'
import { logger } from '@/app/logger'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useDisplayModeService } from '@/components/layout/DisplayModeService'
import { accountNameProblem } from '@/components/layout/form/splitName'
import { useLoginService } from '@/components/login/LoginService'
import { entersFree, fullOfTeams } from '@/components/login/teamLimits'
import { memberId, useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { checkLineup } from '@/components/team/trade/tradeRoster'
import { useRegistrationFormService } from './RegistrationFormService'
import { useRegistrationService } from './RegistrationService'
import { noticeAddress, signUpAddress, stepOf } from './steps'
import { nameProblem } from './teamName'
import { trackSignUp } from './trackSignUp'
import { useLeaveQuestion } from './useLeaveQuestion'
import { signUpKey, type SignUp } from './useSignUp'
import { useSignUpCalendar } from './useSignUpCalendar'

const log = logger('RegistrationCtrl')

/**
 * The controller of the sign-up's start page, and of the frames around the later steps. Visitors and members have
 * different frames.
 */
export function RegistrationCtrl() {
  const { address } = usePlace()
  const router = useRouter()
  const game = useGameService()
  const login = useLoginService()
  const payment = usePaymentService()
  const registration = useRegistrationFormService()
  const book = useOrderBook()
  const form = registration.getDetails()
  const cancelRegistration = useLeaveQuestion()

  const calendar = useSignUpCalendar(() => void checkStep())
  const { isRegistration, hasPicks, readCalendar, findGolfers } = calendar

  /** True if people can get a new team in the app, because there is a way to pay or a free package. */
  const isSellable = computed(() => {
    const { packages } = game.getDetails().registration ?? {}
    return !!packages && (payment.getAvailable().length > 0 || entersFree(packages, 0, undefined))
  })

  async function doRefresh(): Promise<void> {
    $flash()
    await game.load()
    readCalendar()
  }

  // ------------------------------------------------------------- the steps

  const steps = reactive({
    account: computed(() => login.isLoggedIn() || isNewAccount()),
    team: computed(() => !nameProblem(form.teamname) && (!hasPicks.value || hasLineup())),
  })

  function isNewAccount(): boolean {
    const isNamed = !accountNameProblem(form.fullname ?? '')
    const isComplete = registration.isAccepted && isNamed && !!form.state && !!form.passhintanswer
    return isComplete && !useRegistrationService().isBlocked(false, form)
  }

  const hasLineup = () => !!form.roster?.length && checkLineup({ roster: form.roster }).isValid

  const open = (to: string) => (login.isLoggedIn() ? router.replace(to) : router.push(to))

  async function toTeam(): Promise<unknown> {
    readCalendar()
    await findGolfers()
    return open(teamStep())
  }

  const teamStep = () => signUpAddress(hasPicks.value ? 'newteam' : 'newteam/form', login.isLoggedIn())

  /**
   * True if the app has sent an order for a new team, but its reply was lost. The team may exist already; the next
   * tap on the pay button finds out.
   */
  const isOrderUnknown = () => book.openOrders({ kind: 'team', member: memberId() }).length > 0

  const hasLatePicks = () =>
    registration.hasPickedGolfers && game.isChangeTeam() !== true && !isOrderUnknown()

  /** Checks whether the member can do the current step of the sign-up. If not, opens another screen. */
  async function checkStep(): Promise<void> {
    const { path } = router.currentRoute.value
    const step = path.startsWith(`${address}/`) && stepOf(path)
    // Don't leave the screen while an order is running: the member has to see how it ends.
    if (book.busy || !game.isKnown()) return
    // Sign-ups have closed while the visitor was on the start page. Empty the form, or they would be asked whether to
    // lose it.
    if (path === address && !isRegistration.value) registration.reset()
    if (!step) return
    const isMember = login.isLoggedIn()
    const isFull = fullOfTeams(login.getMember())
    if (!isRegistration.value && !isOrderUnknown()) {
      await router.replace(noticeAddress('unavailable', isMember))
      registration.reset()
    } else if (isFull) {
      registration.reset()
      await router.replace('/member/teams')
      $flash.info(isFull)
    } else if (step === 'account') return
    else if (!steps.account) await router.replace('/auth/reg')
    else if (hasLatePicks()) {
      delete form.roster
      await router.replace(teamStep())
      $flash.info('Lineup selection has ended. Your team starts without the golfers that you picked.')
    } else if (step === 'package' ? !steps.team : path.endsWith('/form') === hasPicks.value) {
      await router.replace(teamStep())
    }
  }

  watch(() => router.currentRoute.value.path, readCalendar, { immediate: true })

  // ------------------------------------------------------------- when the screen opens

  onScreen({
    entering() {
      useDisplayModeService().init()
      if (!payment.isInitialized()) payment.init().catch((reason) => log.debug('[INIT] Payment:', reason))
      // Which packages a member can buy depends on their address and teams.
      if (login.isLoggedIn()) login.renew().catch((reason) => log.warn('Member not renewed:', reason))
    },
    shown() {
      login.setTeam(false)
      trackSignUp('')
    },
  })

  const signUp: SignUp = {
    form,
    isRegistration,
    hasPicks,
    steps,
    open,
    toTeam,
    readCalendar,
    hasLatePicks,
    cancelRegistration,
  }
  provide(signUpKey, signUp)
  return { ...signUp, isKnown: computed(game.isKnown), isSellable, doRefresh }
}
