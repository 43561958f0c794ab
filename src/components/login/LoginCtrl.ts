import { reactive } from 'vue'
import { listen } from '@/app/events'
import { prefetch } from '@/app/router'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useLoginTabs } from './LoginTabCtrl'

export function LoginCtrl() {
  const { isRegistration, loginFailed, login } = useLoginTabs()
  const form = reactive({ email: '', password: '' })
  let visible = false

  onScreen({
    entering() {
      visible = true
      loginFailed.value = false
      Object.assign(form, { email: '', password: '' })
    },
    shown() {
      // Load My Teams early: a notice that arrives with the sign-in is lost if the screen opens too late.
      prefetch('member', 'member.teams')
      useAnalyticsService().trackView({ location: '/myaccount/', title: 'Login to Access Your Teams' })
    },
    leaving: () => (visible = false),
  })
  listen('app:offline', () => visible && $flash.error('Internet connection required.'))
  listen('app:online', () => visible && $flash.clear())

  return { form, isRegistration, loginFailed, login }
}
