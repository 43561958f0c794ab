import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { onScreen, useInView } from '@/app/screen'
import { openSeason } from '@/components/game/openSeason'
import { useLoginService } from '@/components/login/LoginService'
import { signUpAddress } from './steps'
import { trackSignUp } from './trackSignUp'

/**
 * The controller of two pages for people who can't sign up: sign-ups are closed, or the game isn't allowed where they
 * live.
 */
export function RegistrationUnavailableCtrl(page = 'unavailable') {
  const router = useRouter()
  const isInView = useInView()
  const isMember = useLoginService().isLoggedIn()

  /** A bookmark can open this page while sign-ups are open. They may also open again while somebody reads it. */
  function leadOn(): void {
    if (page !== 'unavailable' || !isInView() || !openSeason()) return
    void router.replace(isMember ? signUpAddress('newteam', true) : '/auth/reg')
  }
  onScreen({ entering: leadOn, shown: () => trackSignUp(page) })
  listen('event:game', leadOn)

  return {
    title: isMember ? 'Add Team' : 'Join Qorvanta',
    contact: isMember ? '/member/contact' : '/auth/contact',
    back: isMember ? '/member/teams' : '/auth/reg',
  }
}
