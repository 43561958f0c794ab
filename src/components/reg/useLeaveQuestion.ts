import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { backPriority, onBackButton, useGoUp } from '@/app/back'
import { useInView } from '@/app/screen'
import { forgetSteps, stepsBackTo } from '@/app/transitions'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { useRegistrationFormService } from './RegistrationFormService'
import { leadsToTeam, leavesSignUp } from './steps'
import { trackSignUp } from './trackSignUp'

/** Asks before somebody leaves a sign-up and loses what they typed. Returns the function for the button "Cancel". */
export function useLeaveQuestion(): () => Promise<void> {
  const router = useRouter()
  const goUp = useGoUp()
  const login = useLoginService()
  const registration = useRegistrationFormService()
  const isInView = useInView()

  /** Asks whether to cancel the sign-up. If the member agrees, empties the form. */
  async function giveUp(): Promise<boolean> {
    const question = 'Are you sure you want to leave and cancel your team registration?'
    const payment = 'Your payment stands: you can sign up your team later at no further cost.'
    const answer = await ask({
      title: 'Cancel Registration',
      text: useOrderBook().paidTeam ? `${question}\n\n${payment}` : question,
      choices: { cancel: 'Cancel', ok: 'OK' },
    })
    if (answer !== 'ok') return false
    registration.reset()
    trackSignUp('cancel')
    return true
  }

  async function cancelRegistration(): Promise<void> {
    const [home, isStarted] = login.isLoggedIn()
      ? ['/member/teams', registration.hasTeam]
      : ['/auth/login', registration.isStarted]
    if (isStarted && !(await giveUp())) return
    if (!stepsBackTo(home)) await forgetSteps(router, leadsToTeam, home)
    goUp(home)
  }

  onScopeDispose(
    router.beforeEach(async (to, from) => {
      const isMember = login.isLoggedIn()
      const { isStarted, hasTeam } = registration
      const visit = { from: from.path, to: to.path, isMember, isStarted, hasTeam }
      if (!isInView() || !leavesSignUp(visit)) return true
      if (!(await giveUp())) return false
      // Signed-in members can't use the visitors' start page. Open My Teams instead.
      return isMember && to.path.startsWith('/auth/reg') ? { path: '/member/teams', replace: true } : true
    }),
  )

  // If there is no earlier screen, the phone's back button would close the app and lose the sign-up form. Ask first.
  onBackButton(backPriority.screen, (next) => {
    if (login.isLoggedIn() || !registration.isStarted || window.history.state?.back) next()
    else void cancelRegistration()
  })

  return cancelRegistration
}
