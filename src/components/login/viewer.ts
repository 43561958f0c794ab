import type { isActive } from './access'
import { useLoginService, type Team } from './LoginService'

/**
 * The selected team, for which reports are requested. Throws if its access code doesn't allow that. `shown`: the team
 * whose matchup is shown. If it is another one of the member's teams, its code must allow it, too.
 */
export function viewer(allows: typeof isActive, shown?: Team['id']): Team {
  const login = useLoginService()
  const team = login.isLoggedIn() ? login.getTeam() : undefined
  if (!team) throw new Error('Not logged in.')
  const own = shown && login.getTeam(shown)
  if (!allows(team) || (own && !allows(own))) throw new Error('Access denied.')
  return team
}
