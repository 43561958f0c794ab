import { sameId } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { PressedAction, QuickAction } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { useRedirectService } from '@/components/layout/RedirectService'
import { isActive, isShutOut } from '@/components/login/access'
import { confirmSignOut } from '@/components/login/confirmSignOut'
import { waitForMember } from '@/components/login/waitForMember'
import { useURLService } from '@/components/links/URLService'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { teamHome } from '@/components/login/teamHome'

/** Phones show four entries. */
const FULL = 4
/** A member can have four teams. */
const MOST_TEAMS = 4

/** The menu's entries for the member, or for a visitor. */
export function quickActions(): QuickAction[] {
  const member = useLoginService().getMember()
  const isRegistration = !!useGameService().isRegistration()
  const subtitle = `Join ${useSettingsService().appname}`
  if (!member) {
    return [
      { type: 'login', title: 'Sign In', subtitle: 'Access your fantasy teams', icon: 'Login' },
      ...(isRegistration ? [{ type: 'register', title: 'Sign Up', subtitle, icon: 'Add' } as const] : []),
    ]
  }
  const teams = member.teams ?? []
  const actions = actionsFor(teams)
  if (isRegistration && !teams.length) {
    actions.push({ type: 'register', title: 'Create Team', subtitle, icon: 'Add' })
  } else if (isRegistration && teams.length < MOST_TEAMS && actions.length < FULL) {
    actions.push({ type: 'register', title: 'Add Team', icon: 'Add' })
  }
  if (actions.length < FULL) actions.push({ type: 'logout', title: 'Sign Out', icon: 'Logout' })
  return actions
}

function actionsFor(teams: Team[]): QuickAction[] {
  const [team] = teams
  if (teams.length !== 1 || !team) {
    return teams.map(({ id, name }) => ({ type: String(id), title: name ?? '', icon: 'Roster' }))
  }
  if (isShutOut(team)) return [{ type: 'roster', title: team.name ?? '', icon: 'Roster' }]
  return [
    { type: 'roster', title: 'Change Lineup', subtitle: 'Set your roster', icon: 'Trade' },
    { type: 'boxscore', title: 'Check Scores', subtitle: 'Watch your team win', icon: 'Scores' },
    { type: 'standings', title: 'View Standings', subtitle: 'Check your league rank', icon: 'Standings' },
  ]
}

/** Opens the screen of the pressed entry. At the start it replaces the first screen. */
export async function followAction({ type }: PressedAction): Promise<void> {
  useURLService().uncover()
  const login = useLoginService()
  const game = useGameService()
  const member = await waitForMember()
  const { go } = useRedirectService()

  if (type === 'register') {
    const screen = game.isRegistration() ? (member ? '/newteam' : '') : '/unavailable'
    return go(`/${member ? 'member' : 'auth'}/reg${screen}`)
  }
  if (!member || type === 'login' || type === 'logout') {
    if (member) {
      if (!(await confirmSignOut({ ifCostly: true }))) return
      await login.leave()
    }
    return go('/auth/login')
  }
  if (/^\d+$/.test(type)) {
    const team = member.teams?.find(({ id }) => sameId(id, type))
    if (!team) return
    return go(teamHome(team, { isTrading: game.isTrading(), period: game.getCurrent() }))
  }
  const team = login.getSelectedTeam() ?? member.teams?.[0]
  if (!team || !['roster', 'boxscore', 'standings'].includes(type)) return
  go(`/member/team/${team.id}/${isActive(team) ? type : 'roster'}`)
}
