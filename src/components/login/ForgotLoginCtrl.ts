import { usePasswordRecovery } from '@/components/member/account/usePasswordRecovery'
import { useLoginTabs } from './LoginTabCtrl'

/** Recovers a forgotten password and signs in with it. The password itself is never shown. */
export function ForgotLoginCtrl() {
  const { login } = useLoginTabs()
  return { recovery: usePasswordRecovery(), login }
}
