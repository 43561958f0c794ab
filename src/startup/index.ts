import { listen } from '@/app/events'
import { prefetch } from '@/app/router'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { configureAds } from '@/components/ads/configureAds'
import { useAnnouncementService } from '@/components/flash/AnnouncementService'
import { useGameService } from '@/components/game/GameService'
import { useCampaignTrackingService } from '@/components/general/CampaignTrackingService'
import { openUrl } from '@/components/links/openUrl'
import { useLoginService } from '@/components/login/LoginService'
import { followPhone } from './followPhone'
import { stylePlatform } from './stylePlatform'

/** Between the opened bridge and the first screen. */
export function startUp(): void {
  configureAds()
  // The settings service starts itself on the same signal: first come, first served.
  void bridge().signals.ready.then(stylePlatform)
  const settings = useSettingsService()
  const game = useGameService()
  // Any reply may carry a notice.
  useAnnouncementService()
  // Sign-ins, sign-ups and orders tell which ad led to the app: it asks for that by itself.
  useCampaignTrackingService()
  // A member only passes through the start screen: the next one comes along with it.
  if (useLoginService().isLoggedIn()) prefetch('member', 'member.teams')
  followPhone()
  listen('link:follow', (link, element) => void openUrl(link, element))
  listen('app:started', () => {
    // A failed load is tried again whenever the connection or the member comes back.
    if (settings.online && game.hasExpired()) game.load().catch(() => {})
  })
}
