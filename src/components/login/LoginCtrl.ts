/*
 * Holds the state of the sign-in form and empties it on each entry, so that no typed password or
 * old failure waits there. The sign-in itself comes from `useLoginTabs`.
 */
import { reactive } from 'vue'
import { listen } from '@/app/events'
import { prefetch } from '@/app/router'
import { onScreen, useInView } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useLoginTabs } from './LoginTabCtrl'

export function LoginCtrl() {
  const { isRegistration, loginFailed, login } = useLoginTabs()
  const form = reactive({ email: '', password: '' })
  const isInView = useInView()

  onScreen({
    entering() {
      loginFailed.value = false
      Object.assign(form, { email: '', password: '' })
    },
    shown() {
      // Load My Teams early: a notice that arrives with the sign-in is lost if the screen opens too late.
      prefetch('member', 'member.teams')
      useAnalyticsService().trackView({ location: '/myaccount/', title: 'Login to Access Your Teams' })
    },
  })
  // The listener also hears the event while another screen is in front, so it checks `isInView`
  // before it shows the notice.
  listen('app:offline', () => isInView() && $flash.untilOnline('Internet connection required.'))

  return { form, isRegistration, loginFailed, login }
}
