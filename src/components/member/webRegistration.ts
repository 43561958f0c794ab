/*
 * Sends the member to the game's registration page and afterwards looks for a new team to open.
 * Page views are reported before the visit and, if no team was opened, again for My Teams on
 * return.
 */
import { ref } from 'vue'
import { useRouter } from 'vue-router'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { visitWebsite } from '@/components/payment/websiteVisit'
import { useSettingsService } from '@/components/settings/SettingsService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { openNewTeam } from './newTeam'

export function trackMyTeams(): void {
  const id = useLoginService().getMember()?.id
  if (id) useAnalyticsService().trackView({ location: `/myaccount/${id}/teams/`, title: 'My Teams' })
}

/** Signing up a team on the game's web site, while the app has no way to take the payment. */
export function useWebRegistration() {
  const router = useRouter()
  const { getDetails } = useGameService()
  const { sslUrl } = useSettingsService()
  const busy = ref(false)
  // Built on each call, so the address follows the game details known at that moment.
  const path = () => `${getDetails().url ?? ''}/register/`

  async function onlinePurchase(): Promise<void> {
    const { url, name } = getDetails()
    const title = name ? `Register for ${name}` : 'Register'
    if (url) useAnalyticsService().trackView({ location: `${url}/register/online`, title })
    await visitWebsite(path(), busy)
    // Must wait for the visit to end, since a team signed up there can't be found earlier.
    if (!(await openNewTeam(router))) trackMyTeams()
  }

  return { busy, onlinePurchase, pageAddress: () => sslUrl + path() }
}
