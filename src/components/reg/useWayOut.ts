import { computed } from 'vue'
import { useGoUp } from '@/app/back'
import { useMenuBeside } from '@/components/layout/useMedia'
import { useLoginService } from '@/components/login/LoginService'

/** Out of a sign-up, or back by a step: `before` is what a visitor has done before this one. */
export function useWayOut(before: string) {
  const goUp = useGoUp()
  const isBeside = useMenuBeside()
  const isMember = () => useLoginService().isLoggedIn()

  return {
    /** Where the arrow leads; a menu beside the screen has all the steps. */
    up: computed(() => (isMember() ? '/member/teams' : isBeside.value ? undefined : before)),
    /** The frame asks first, where something would be lost. */
    cancelRegistration: () => goUp(isMember() ? '/member/teams' : '/auth/login'),
  }
}
