import { useGameService } from '@/components/game/GameService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** Reports a page view during a sign-up, under the address of the same page on the game's web site. */
export function trackSignUp(page: string, title?: string): void {
  const { url, name } = useGameService().getDetails()
  const usual = name ? `Register for ${name}` : 'Register'
  if (url) useAnalyticsService().trackView({ location: `${url}/register/${page}`, title: title ?? usual })
}
