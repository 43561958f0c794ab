import { useRouter } from 'vue-router'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useTeam } from './useTeam'

/** Opens My Teams when this screen's team was deleted or isn't set up yet. Call it in the screen's setup. */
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
