import { computed } from 'vue'
import { useMenuBeside } from '@/components/layout/useMedia'
import { useLoginService } from '@/components/login/LoginService'

/**
 * Returns where the back arrow of a sign-up step leads. `before` is the visitors' previous step; members go back to
 * My Teams.
 */
export function useStepBack(before: string) {
  const isBeside = useMenuBeside()
  return computed(() => {
    if (useLoginService().isLoggedIn()) return '/member/teams'
    // Wide screens show a menu with all steps, so they need no back arrow.
    return isBeside.value ? undefined : before
  })
}
