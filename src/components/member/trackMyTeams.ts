import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

export function trackMyTeams(): void {
  const id = useLoginService().getMember()?.id
  if (id) useAnalyticsService().trackView({ location: `/myaccount/${id}/teams/`, title: 'My Teams' })
}
