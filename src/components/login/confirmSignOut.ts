import { broadcast } from '@/app/events'
import { ask } from '@/components/layout/popup'

/**
 * Asks the member whether to sign out, and says what else would happen, for example to their pending trades. With
 * `ifCostly`, asks only if there is something to say.
 */
export async function confirmSignOut({ ifCostly = false } = {}): Promise<boolean> {
  const steps = ['sign out of your account']
  broadcast('member:signOut', steps)
  if (ifCostly && steps.length === 1) return true
  const answer = await ask({
    title: 'Sign Out',
    text: `Are you sure you want to ${steps.join(' and ')}?`,
    choices: { cancel: 'Cancel', goodbye: 'Goodbye' },
  })
  return answer === 'goodbye'
}
