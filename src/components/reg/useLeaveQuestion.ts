import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { backPriority, onBackButton, useGoUp } from '@/app/back'
import { forgetSteps, stepsBackTo } from '@/app/transitions'
import { useLoaderService } from '@/components/layout/LoaderService'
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
    const home = login.isLoggedIn() ? '/member/teams' : '/auth/login'
    if (registration.isStarted && !(await giveUp())) return
    if (!stepsBackTo(home)) await forgetSteps(router, leadsToTeam, home)
    goUp(home)
  }

  onScopeDispose(
    // This also runs on the other tabs: the form of a visitor who looks at "Contact" is still started.
    router.beforeEach((to, from) => {
      if (!registration.isStarted || !leavesSignUp(from.path, to.path)) return true
      // The team is being signed up and can't be canceled any more. A loading window would cover the question.
      return !useLoaderService().loading && giveUp()
    }),
  )

  // If there is no earlier screen, the phone's back button would close the app and lose the sign-up form. Ask first.
  onBackButton(backPriority.screen, (next) => {
    if (login.isLoggedIn() || !registration.isStarted || window.history.state?.back) next()
    else void cancelRegistration()
  })

  return cancelRegistration
}
