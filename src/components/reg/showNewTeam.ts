import type { Router } from 'vue-router'
import { forgetSteps } from '@/app/transitions'
import type { Team } from '@/components/login/LoginService'
import { useRegistrationFormService } from './RegistrationFormService'
import { leadsToTeam } from './steps'

/** Ends the sign-up and opens the new team's lineup. From there, Back leads to My Teams. */
export async function showNewTeam(router: Router, teamId: Team['id'], confirmation?: unknown): Promise<void> {
  // With an empty form the member isn't asked whether to cancel.
  useRegistrationFormService().reset()
  await forgetSteps(router, leadsToTeam, '/member/teams')
  const number = confirmation ? `/confirm/${encodeURIComponent(String(confirmation))}` : ''
  await router.push(`/member/team/${encodeURIComponent(teamId)}/roster${number}`)
}
