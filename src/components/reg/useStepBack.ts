import { computed } from 'vue'
import { useMenuBeside } from '@/components/layout/useMedia'
import { useLoginService } from '@/components/login/LoginService'

/** Address for the back arrow of a step. `before` is the visitor's step before this one. */
export function useStepBack(before: string) {
  const isBeside = useMenuBeside()
  return computed(() => {
    if (useLoginService().isLoggedIn()) return '/member/teams'
    // The menu beside the screen shows all steps.
    return isBeside.value ? undefined : before
  })
}
