import { useGameService } from '@/components/game/GameService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** The pages of a sign-up are recorded under the names that the web site gives them. */
export function trackSignUp(page: string, title?: string): void {
  const { url, name } = useGameService().getDetails()
  const usual = name ? `Register for ${name}` : 'Register'
  if (url) useAnalyticsService().trackView({ location: `${url}/register/${page}`, title: title ?? usual })
}
