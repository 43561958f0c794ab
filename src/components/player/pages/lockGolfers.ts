import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import type { Lockable } from '@/components/live/lockStartedGolfers'

/**
 * Locks golfers who have already started to play, if trading is still allowed while golf is played. Unlocks the
 * others. `items` are golfers or places in a lineup.
 */
export async function lockGolfers(items: Lockable[], force = false): Promise<void> {
  const period = useSettingsService().hasLive && useGameService().isFlexTrading()
  if (period && items.length) await useLiveStatsService().filter(items, period, force)
  // Outside such periods, no golfer is locked, so remove old locks from golfers. Places have `original`; the server
  // decides about their locks.
  if (!period) for (const item of items) if (item.original === undefined) delete item.locked
}
