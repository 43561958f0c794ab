import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { backPriority, onBackButton } from '@/app/back'
import { onScreen } from '@/app/screen'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { useRegistrationFormService } from './RegistrationFormService'
import { leavesSignUp } from './steps'
import { trackSignUp } from './trackSignUp'

/** Nobody loses a started sign-up by a slip: the way out asks, the phone's back button too. */
export function useLeaveQuestion(): void {
  const router = useRouter()
  const login = useLoginService()
  const registration = useRegistrationFormService()
  let visible = false
  onScreen({ entering: () => (visible = true), leaving: () => (visible = false) })

  async function giveUp(): Promise<boolean> {
    const question = 'Are you sure you want to leave and cancel your team registration?'
    const payment = 'Your payment stands: you can sign up your team later at no further cost.'
    const answer = await ask({
      title: 'Cancel Registration',
      text: useOrderBook().hasPaidTeam ? `${question}\n\n${payment}` : question,
      choices: { cancel: 'Cancel', ok: 'OK' },
    })
    if (answer !== 'ok') return false
    registration.reset()
    trackSignUp('cancel')
    return true
  }

  onScopeDispose(
    router.beforeEach(async (to, from) => {
      const isMember = login.isLoggedIn()
      const { isStarted, hasTeam } = registration
      const visit = { from: from.path, to: to.path, isMember, isStarted, hasTeam }
      if (!visible || !leavesSignUp(visit)) return true
      if (!(await giveUp())) return false
      // Who is signed in has no use for the page of the visitors.
      return isMember && to.path.startsWith('/auth/reg') ? { path: '/member/teams', replace: true } : true
    }),
  )

  // At the end of the way back the app would close, and take the form along.
  onBackButton(backPriority.screen, async (next) => {
    if (login.isLoggedIn() || !registration.isStarted || window.history.state?.back) next()
    else if (await giveUp()) void router.replace('/auth/login')
  })
}
