import type { isActive } from './access'
import { useLoginService, type Team } from './LoginService'

/**
 * The selected team, for which everything is asked. Throws when its access code doesn't allow it, or that
 * of another team of the member's whose matchup is to be shown.
 */
export function viewer(allows: typeof isActive, shown?: Team['id']): Team {
  const login = useLoginService()
  const team = login.isLoggedIn() ? login.getTeam() : undefined
  if (!team) throw new Error('Not logged in.')
  const own = shown && login.getTeam(shown)
  if (!allows(team) || (own && !allows(own))) throw new Error('Access denied.')
  return team
}
