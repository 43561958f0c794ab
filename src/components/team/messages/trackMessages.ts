import { useGameService } from '@/components/game/GameService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** Reports a page view. `path` is the part after the address of the message list: "", "new", "4211/remove". */
export function trackMessages(
  teamId: string,
  path = '',
  title: string | undefined = 'League Messages',
): void {
  const { url } = useGameService().getDetails()
  if (url) useAnalyticsService().trackView({ location: `${url}/team/${teamId}/messages/${path}`, title })
}

export const titleOf = ({ from }: { from?: string }) => (from ? `Message from ${from}` : undefined)
