import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import type { Lockable } from '@/components/live/startedGolfers'

/**
 * While lineups may be changed for the period that is played: locks golfers who have begun, or their places in a
 * lineup, and unlocks the others.
 */
export async function lockGolfers(golfers: Lockable[], force = false): Promise<void> {
  const period = useSettingsService().hasLive && useGameService().isFlexTrading()
  if (period && golfers.length) await useLiveStatsService().filter(golfers, period, force)
}
