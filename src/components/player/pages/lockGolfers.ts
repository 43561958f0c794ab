import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import type { Lockable } from '@/components/live/startedGolfers'

/**
 * Locks golfers who have started while their period's lineups can still be changed, and unlocks the others. Works on
 * golfers or on places in a lineup.
 */
export async function lockGolfers(golfers: Lockable[], force = false): Promise<void> {
  const period = useSettingsService().hasLive && useGameService().isFlexTrading()
  if (period && golfers.length) await useLiveStatsService().filter(golfers, period, force)
}
