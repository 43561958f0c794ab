import { useRouter } from 'vue-router'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useTeam } from './useTeam'

/**
 * Call this in a screen's setup. It returns the member to My Teams when the screen's team is gone or not set up yet.
 */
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
