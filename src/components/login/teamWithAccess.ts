import type { isActive } from './access'
import { useLoginService, type Team } from './LoginService'

/**
 * Returns the selected team, which reports are requested for. Throws if the team's access code doesn't allow that.
 * `shown` is the team whose matchup is shown. If that is another of the member's teams, its code must allow it, too.
 */
export function teamWithAccess(allows: typeof isActive, shown?: Team['id']): Team {
  const login = useLoginService()
  const team = login.isLoggedIn() ? login.getSelectedTeam() : undefined
  if (!team) throw new Error('Not logged in.')
  const own = shown && login.getTeam(shown)
  if (!allows(team) || (own && !allows(own))) throw new Error('Access denied.')
  return team
}
