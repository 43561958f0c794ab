import { onScreen } from '@/app/screen'
import { useLoginService } from '@/components/login/LoginService'
import { trackSignUp } from './trackSignUp'

/**
 * The controller of two pages for people who can't sign up: sign-ups are closed, or the game isn't allowed where they
 * live.
 */
export function RegistrationUnavailableCtrl(page = 'unavailable') {
  onScreen({ shown: () => trackSignUp(page) })
  const isMember = useLoginService().isLoggedIn()
  return {
    title: isMember ? 'Add Team' : 'Join Qorvanta',
    contact: isMember ? '/member/contact' : '/auth/contact',
    back: isMember ? '/member/teams' : '/auth/reg',
  }
}
