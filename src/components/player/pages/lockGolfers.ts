import type { Renewal } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import type { Lockable } from '@/components/live/lockStartedGolfers'

/**
 * During flex trading, locks golfers who have started to play, and unlocks the others. `items` are golfers or places
 * in a lineup.
 */
export async function lockGolfers(items: Lockable[], force: Renewal = false): Promise<void> {
  const period = useSettingsService().hasLive && useGameService().isFlexTrading()
  if (period && items.length) await useLiveStatsService().filter(items, period, force)
  // Without flex trading no golfer is locked, so remove locks that are left from before. Places in a lineup have
  // `original` and keep their locks, which the server sets.
  if (!period) for (const item of items) if (item.original === undefined) delete item.locked
}
