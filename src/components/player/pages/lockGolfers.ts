import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import type { Lockable } from '@/components/live/lockStartedGolfers'

/**
 * Locks golfers who have started while their period's lineups can still be changed, and unlocks the others. Works on
 * golfers or on places in a lineup.
 */
export async function lockGolfers(items: Lockable[], force = false): Promise<void> {
  const period = useSettingsService().hasLive && useGameService().isFlexTrading()
  if (period && items.length) await useLiveStatsService().filter(items, period, force)
  // A golfer may still be locked from an earlier period. The server unlocks the places.
  if (!period) for (const item of items) if (item.original === undefined) delete item.locked
}
