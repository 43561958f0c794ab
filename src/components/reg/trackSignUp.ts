import { useGameService } from '@/components/game/GameService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** Reports a page view of a sign-up. It uses the address that the same page has on the web site. */
export function trackSignUp(page: string, title?: string): void {
  const { url, name } = useGameService().getDetails()
  const usual = name ? `Register for ${name}` : 'Register'
  if (url) useAnalyticsService().trackView({ location: `${url}/register/${page}`, title: title ?? usual })
}
