import type { Router } from 'vue-router'
import { forgetSteps } from '@/app/transitions'
import type { Team } from '@/components/login/LoginService'
import { useRegistrationFormService } from './RegistrationFormService'
import { leadsToTeam } from './steps'

/** Ends the sign-up and opens the new team's lineup. The back arrow then leads to My Teams. */
export async function showNewTeam(router: Router, teamId: Team['id'], confirmation?: unknown): Promise<void> {
  // Empty the sign-up form before leaving it. Otherwise the member would be asked whether to cancel the sign-up.
  useRegistrationFormService().reset()
  await forgetSteps(router, leadsToTeam, '/member/teams')
  const number = confirmation ? `/confirm/${encodeURIComponent(String(confirmation))}` : ''
  await router.push(`/member/team/${encodeURIComponent(teamId)}/roster${number}`)
}
