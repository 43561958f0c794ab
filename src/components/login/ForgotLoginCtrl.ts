import { usePasswordRecovery } from '@/components/member/account/usePasswordRecovery'
import { useLoginTabs } from './LoginTabCtrl'

/** Whoever has found the password again signs in with it, and never sees it. */
export function ForgotLoginCtrl() {
  const { login } = useLoginTabs()
  return { recovery: usePasswordRecovery(), login }
}
