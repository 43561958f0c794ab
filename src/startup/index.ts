import { listen } from '@/app/events'
import { prefetch } from '@/app/router'
import { bridge } from '@/bridge'
import { configureAds } from '@/components/ads/configureAds'
import { useAnnouncementService } from '@/components/flash/AnnouncementService'
import { useGameService } from '@/components/game/GameService'
import { useCampaignTrackingService } from '@/components/general/CampaignTrackingService'
import { openUrl } from '@/components/links/openUrl'
import { useLoginService } from '@/components/login/LoginService'
import { startPhoneServices } from './startPhoneServices'
import { stylePlatform } from './stylePlatform'

/** Starts the services. Runs after the bridge is open and before the first screen. */
export function startUp(): void {
  configureAds()
  // Both `stylePlatform` and the settings service start when the phone is ready. The page must be styled first.
  void bridge().signals.ready.then(stylePlatform)
  // Loads the game's calendar.
  useGameService()
  // Listens for notices, which any reply may contain.
  useAnnouncementService()
  // Asks the phone which ad led to the app, so that sign-ins and orders can report it.
  useCampaignTrackingService()
  // Members only pass the start screen, so load the next one already.
  if (useLoginService().isLoggedIn()) prefetch('member', 'member.teams')
  startPhoneServices()
  listen('link:follow', (link, element) => void openUrl(link, element))
}
