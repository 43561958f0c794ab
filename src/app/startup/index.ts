import { bridge } from '@/bridge'
import { configureAds } from '@/components/ads/configureAds'
import { useGameService } from '@/components/game/GameService'
import { useSettingsService } from '@/components/settings/SettingsService'
import { stylePlatform } from './platform'
import { queueQuickActions } from './quickActions'

/** Between the opened bridge and the first screen. The steps run in this order once the phone is ready. */
export function startUp(): void {
  queueQuickActions()
  configureAds()
  void bridge().signals.ready.then(stylePlatform)
  // Each takes itself from here: the settings load and tell everybody, the game record looks at its age.
  useSettingsService()
  useGameService()
}
