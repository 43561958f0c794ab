import type { Router } from 'vue-router'
import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { useLoginService } from '@/components/login/LoginService'
import { showNewTeam } from './showNewTeam'

const log = logger('newTeam')

/**
 * Call this when the member comes back from the game's web site. If they have signed up a team there, opens it and
 * returns true.
 */
export async function openNewTeam(router: Router): Promise<boolean> {
  const login = useLoginService()
  if (!login.isLoggedIn()) {
    void router.push('/auth/login')
    return false
  }
  const known = login.getMember()?.teams?.map(({ id }) => id) ?? []
  try {
    const { teams = [] } = await login.reload()
    const added = teams.find((team) => !known.some((id) => sameId(id, team.id)))
    if (!added) return false
    login.setTeam(added.id)
    void showNewTeam(router, added.id)
    return true
  } catch (reason) {
    log.warn('Member not loaded:', reason)
    return false
  }
}
