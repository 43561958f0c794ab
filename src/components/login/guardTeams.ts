import { watch } from 'vue'
import type { RouteLocationNormalized, Router } from 'vue-router'
import { logger } from '@/app/logger'
import { $flash } from '@/components/flash'
import { useLoginService } from './LoginService'

const log = logger('Teams')
const HOME = '/member/teams'

/**
 * Opens My Teams in place of a team that isn't the member's, for example after a tap on an old link, or when the team
 * was given away while it was open.
 */
export function guardTeams(router: Router): void {
  const login = useLoginService()
  const isMissing = ({ path, params }: RouteLocationNormalized) =>
    path.startsWith('/member/') &&
    !!params.teamId &&
    login.isLoggedIn() &&
    !login.getTeam(String(params.teamId))
  const tell = () => $flash.info('Team no longer available.')

  router.beforeEach(async (to) => {
    if (!isMissing(to)) return true
    // The member may have signed up this team on another device.
    const isKnown = await login.renew().catch((reason) => log.warn('Member not loaded:', reason))
    if (!isMissing(to)) return true
    if (isKnown) tell()
    else $flash.untilOnline('Cannot access. Check network connection.')
    return { path: HOME, replace: true }
  })
  watch(
    () => isMissing(router.currentRoute.value),
    (isGone) => {
      if (!isGone) return
      tell()
      void router.replace(HOME)
    },
  )
}
