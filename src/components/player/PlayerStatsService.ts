/*
 * Loads a golfer's statistics for one week and lets the content of the reply decide how long it
 * stays cached. findByWeek checks the golfer and the week first, then leaves the request to ask,
 * which gets a reader for the raw reply and passes the parsed result to maxAge. The store is
 * shared by all golfers, so the key holds the game, the golfer and the period, and clearCache
 * empties it for all of them.
 */
import { defineStore } from 'pinia'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { count, isRecord } from '@/app/readers'
import { ask, ServiceError } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { gamePath } from '@/components/game/gamePath'
import { useGameService } from '@/components/game/GameService'
import { readPlayer, type Player } from './playerRecord'
import { readPeriodStats, type PeriodStats } from './readPeriodStats'
import { hasEnded, LIVE_MAX_AGE } from './scheduleEvent'

interface PlayerPeriod {
  player: Player
  stats?: PeriodStats
  [part: string]: unknown
}

/** A golfer's statistics for one period. No screen uses it so far. */
export const usePlayerStatsService = defineStore('PlayerStatsService', () => {
  const game = useGameService()
  const store = openStore('stats')

  /** Returns the golfer's statistics of a week, by default the current one. */
  async function findByWeek(id: string, week?: number | string, force = false): Promise<PlayerPeriod> {
    const current = game.getCurrent()
    const period = count(week) || current
    if (!/^\d+$/.test(id)) throw new Error('No player selected.')
    if (!period) throw new Error("Season hasn't started yet.")
    // Without a current period, a week that was asked for by number ends here, and a missing one
    // has already failed above.
    if (!current || period > current) throw new Error(`Week ${period} not yet scored.`)
    return ask({
      store,
      key: `/player/${game.getDetails().id}/${id}/${period}/stats`,
      force,
      url: `${useSettingsService().sslUrl}${await gamePath()}/player/${id}/stats/${period}`,
      data: force ? { _: Date.now() } : {},
      offline: 'Player stats not available.',
      isPublic: true,
      read({ player, stats, ...reply }) {
        // Throwing here rather than returning a partial result keeps a reply without a golfer out
        // of the cache.
        if (!isRecord(player)) throw new ServiceError('Player stats not available.')
        return {
          ...reply,
          player: readPlayer(player),
          ...(isRecord(stats) && { stats: readPeriodStats(stats) }),
        }
      },
      maxAge: ({ stats }) => (stats ? lifetime(stats) : 0),
    })
  }

  const clearCache = () => useCacheService().clear(store)

  return { findByWeek, clearCache }
})

/**
 * The shortest wait wins, and 12 hours is the upper limit. For example, a value marked 'N' gives
 * 15 minutes, but a tournament that starts in 10 minutes shortens this to 10.
 */
function lifetime({ details = [], event = [] }: PeriodStats): number {
  const waits = [12 * HOUR]
  if (details.some(({ live }) => live === 'Y')) waits.push(MINUTE / 2)
  else if (details.some(({ live }) => live !== undefined)) waits.push(15 * MINUTE)
  for (const { start, status } of event) {
    // Tournaments that are over, or whose start or status is missing, don't shorten the wait.
    if (!start || status === undefined || hasEnded(status)) continue
    const wait = useDateService().diff(start)
    waits.push(wait > 0 ? wait : LIVE_MAX_AGE)
  }
  return Math.min(...waits)
}
