import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** Reports a page view of the selected team's trades. `step` is how far the member has come. */
export function trackTrades(step: '' | 'cancel' | 'payment' | 'purchase' | 'online' | 'finished' = ''): void {
  const { url } = useGameService().getDetails()
  const { id, name } = useLoginService().getSelectedTeam() ?? {}
  if (!url) return
  useAnalyticsService().trackView({
    location: `${url}/team/${id ? `${id}/` : ''}trades/${step}`,
    title: `Change Lineup${name ? ` for ${name}` : ''}`,
  })
}
