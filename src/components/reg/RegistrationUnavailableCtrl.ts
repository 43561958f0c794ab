import { onScreen } from '@/app/screen'
import { useLoginService } from '@/components/login/LoginService'
import { trackSignUp } from './trackSignUp'

/** Where a sign-up ends that can't go on. */
export function RegistrationUnavailableCtrl(page = 'unavailable') {
  onScreen({ shown: () => trackSignUp(page) })
  const isMember = useLoginService().isLoggedIn()
  return {
    title: isMember ? 'Add Team' : 'Join Qorvanta',
    contact: isMember ? '/member/contact' : '/auth/contact',
    back: isMember ? '/member/teams' : '/auth/reg',
  }
}
