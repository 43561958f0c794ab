/*
 * Reports a page view below the game's own address, and does nothing while the game has no
 * address.
 */
import { useGameService } from '@/components/game/GameService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** Records a view of customer service's pages. */
export function trackContact(page = ''): void {
  const { url } = useGameService().getDetails()
  if (url)
    useAnalyticsService().trackView({ location: `${url}/customerservice/${page}`, title: 'Contact Us' })
}
