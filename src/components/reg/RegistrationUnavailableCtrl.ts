import { onScreen } from '@/app/screen'
import { useLoginService } from '@/components/login/LoginService'
import { trackSignUp } from './trackSignUp'

/** The controller of the two pages that end a sign-up: "closed" and "Access Restricted". */
export function RegistrationUnavailableCtrl(page = 'unavailable') {
  onScreen({ shown: () => trackSignUp(page) })
  const isMember = useLoginService().isLoggedIn()
  return {
    title: isMember ? 'Add Team' : 'Join Qorvanta',
    contact: isMember ? '/member/contact' : '/auth/contact',
    back: isMember ? '/member/teams' : '/auth/reg',
  }
}
