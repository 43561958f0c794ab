import { useRouter } from 'vue-router'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useTeam } from './useTeam'

/** Called in a screen's setup: it leads to the member's teams when its own is gone, or isn't set up yet. */
export function leaveWithoutTeam(): void {
  const router = useRouter()
  const { team } = useTeam()
  onScreen({
    entering() {
      if (!useLoginService().isLoggedIn()) return void router.replace('/')
      if (team.value?.code) return
      $flash.info(team.value ? 'Team not available yet.' : 'Team no longer available.')
      void router.replace('/member/teams')
    },
  })
}
