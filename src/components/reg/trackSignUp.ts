import { useGameService } from '@/components/game/GameService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** Records a page view under the address that the page has on the web site. */
export function trackSignUp(page: string, title?: string): void {
  const { url, name } = useGameService().getDetails()
  const usual = name ? `Register for ${name}` : 'Register'
  if (url) useAnalyticsService().trackView({ location: `${url}/register/${page}`, title: title ?? usual })
}
