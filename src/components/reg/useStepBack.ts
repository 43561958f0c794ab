import { computed } from 'vue'
import { useMenuBeside } from '@/components/layout/useMedia'
import { useLoginService } from '@/components/login/LoginService'

/** Returns where a step's back arrow leads. `before` is the previous step, which only visitors have. */
export function useStepBack(before: string) {
  const isBeside = useMenuBeside()
  return computed(() => {
    if (useLoginService().isLoggedIn()) return '/member/teams'
    // Wide screens show a menu with all steps, so no back arrow is needed.
    return isBeside.value ? undefined : before
  })
}
