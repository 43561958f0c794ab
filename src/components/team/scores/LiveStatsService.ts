import { defineStore } from 'pinia'
import type { LiveEvent, LivePlayer } from '@/components/player/liveFeed'
import type { Slot } from '../lineupRecord'

/** What the server tells of a matchup while it is played. */
export interface LiveFeed {
  week?: number
  event?: LiveEvent[]
  player?: LivePlayer[]
  [part: string]: unknown
}

/** Live statistics. There are none yet. */
export const useLiveStatsService = defineStore('LiveStatsService', () => {
  async function findByTeamId(_team?: string | number, _week?: number, _force = false): Promise<LiveFeed> {
    throw new Error('No live stats available.')
  }

  /** Locks the golfers who have begun to play, and unlocks the others; how many that changed. */
  const filter = async (_roster: Slot[], _week?: number): Promise<number> => 0

  return { findByTeamId, filter }
})
