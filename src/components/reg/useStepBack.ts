import { computed } from 'vue'
import { useMenuBeside } from '@/components/layout/useMedia'
import { useLoginService } from '@/components/login/LoginService'

/** Address for a step's back arrow. `before`: the previous step, for visitors. */
export function useStepBack(before: string) {
  const isBeside = useMenuBeside()
  return computed(() => {
    if (useLoginService().isLoggedIn()) return '/member/teams'
    // No arrow: the menu beside the screen shows all steps.
    return isBeside.value ? undefined : before
  })
}
