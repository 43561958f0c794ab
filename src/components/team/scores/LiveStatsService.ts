import { defineStore } from 'pinia'
import type { Player } from '@/components/player/playerRecord'
import type { LiveFeed, LiveTournament } from './liveRecord'

export type * from './liveRecord'

type Id = number | string

/** What can be locked: a golfer, or a place in a lineup with the golfer in it. */
export interface Lockable {
  player?: Pick<Player, 'id' | 'team'>
  locked?: boolean
  [field: string]: unknown
}

/** Points while they change. */
export const useLiveStatsService = defineStore('LiveStatsService', () => {
  /** Without a team the selected one's matchup, without a week that of the period being scored. */
  async function findByTeamId(_team?: Id | false, _week?: number, _force = false): Promise<LiveFeed> {
    throw new Error('No live stats available.')
  }

  /** One tournament, with the matchup of the selected or the given team. */
  async function findByEventId(
    _id: Id,
    _week?: number,
    _team?: Id | false,
    _force = false,
  ): Promise<LiveTournament> {
    throw new Error('No live stats available.')
  }

  /** Locks the golfers who have begun to play, and unlocks the others; how many that changed. */
  const filter = async (_players: Lockable[], _week?: number, _force = false): Promise<number> => 0

  const clearCache = () => {}

  return { findByTeamId, findByEventId, filter, clearCache }
})
