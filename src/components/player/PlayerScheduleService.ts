import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { logger } from '@/app/logger'
import { count, records } from '@/app/readers'
import { exchange, isUnreachable, ServiceError, share } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { gamePath } from '@/components/game/gamePath'
import { useGameService } from '@/components/game/GameService'
import { hasTeam } from './playerRecord'
import {
  hasEnded,
  isAtRest,
  isSameTournament,
  readTournament,
  untilPlay,
  type ScheduleEvent,
} from './scheduleEvent'

const log = logger('PlayerScheduleService')

/** The longest time from a tournament's start to its end: four days and some extra holes. */
const LONGEST = 89 * HOUR

interface Question {
  key: string
  url: string
  data?: Record<string, unknown>
  force: boolean
  /** Returns how long these tournaments may be cached, in ms. */
  lifetime(events: ScheduleEvent[]): number
  /** Called when the server has sent new tournaments. */
  arrived(events: ScheduleEvent[]): void
}

type Week = number | string

const isPlayed = ({ location, status = '' }: ScheduleEvent): boolean =>
  !!location && !['bye', 'Cancelled', 'Postponed'].includes(status)

/** Loads the tournaments of a week or playoff round. The default is the one for which members choose lineups now. */
export const usePlayerScheduleService = defineStore('PlayerScheduleService', () => {
  const cache = useCacheService()
  const dates = useDateService()
  const game = useGameService()
  const settings = useSettingsService()
  const store = openStore('schedule')
  /**
   * The tournaments on the screen, by period. Live updates are written into these records, so that screens follow.
   */
  const shared = new Map<number, ScheduleEvent[]>()

  const numberOf = (week?: Week) => count(week) || count(game.getDetails().trading?.PERIOD)
  const keyOf = (period: number, part = 'schedule') => `/game/${game.getDetails().id}/${period}/${part}`
  const held = (key: string) => cache.get<ScheduleEvent[]>(store, key)

  function periodOf(week?: Week): number {
    const period = numberOf(week)
    if (!period) throw new Error("Season hasn't started yet.")
    return period
  }

  async function load({ key, url, data, force, lifetime, arrived }: Question): Promise<ScheduleEvent[]> {
    if (!force && (!settings.online || !cache.isExpired(store, key))) return held(key) ?? []
    return share(key, async () => {
      try {
        const reply = await exchange({
          url,
          data: { ...data, ...(force && { _: Date.now() }) },
          isPublic: true,
        })
        const events = records(reply.event).map(readTournament).filter(isPlayed)
        cache.set(store, key, events, { maxAge: Math.min(lifetime(events), untilTrading(), 12 * HOUR) })
        arrived(events)
        return events
      } catch (reason) {
        const events = held(key) ?? []
        if (!(reason instanceof ServiceError) || (isUnreachable(reason) && !events.length)) throw reason
        log.warn(`[SCHED] ${key}: ${reason.message}`)
        // After an error, return the cached tournaments and wait five minutes before the next request. Otherwise
        // every live refresh would send one.
        cache.set(store, key, events, { maxAge: 5 * MINUTE })
        return events
      }
    })
  }

  /** ms until the next trading window opens. The schedule may change then. */
  const untilTrading = () => dates.next([{ START_DATE: game.getDetails().next?.START_DATE }]) || Infinity

  async function findByWeek(week?: Week, force = false): Promise<ScheduleEvent[]> {
    const period = periodOf(week)
    return load({
      key: keyOf(period),
      url: `${settings.sslUrl}${await gamePath()}/schedule/${period}`,
      force,
      lifetime(events) {
        const open = events.filter(({ start, status }) => start && !hasEnded(status))
        return Math.min(...open.map(({ start }) => Math.max(dates.diff(start) + LONGEST, HOUR / 2)))
      },
      arrived: () => shared.delete(period),
    })
  }

  /** Returns the tournaments of a golfer's professional team in this week. Empty if the golfer has no such team. */
  async function findByTeam(team?: string | null, week?: Week, force = false): Promise<ScheduleEvent[]> {
    if (!hasTeam(team)) return []
    const period = periodOf(week)
    const known = shared.get(period)
    if (known && !force && !hasExpired(period)) return known
    const events = reactive(await findByWeek(period, force))
    shared.set(period, events)
    return events
  }

  /** Returns the week's tournaments with their newest state, such as "Round 2". */
  async function findByLiveStats(week?: Week, force = false): Promise<ScheduleEvent[]> {
    const period = periodOf(week)
    if (!settings.hasLive) throw new Error('Live scoring not supported.')
    return load({
      key: keyOf(period, 'live'),
      url: `${settings.sslUrl}/javascript/liveplayers.cgi`,
      data: { game: game.getDetails().id, week: period },
      force,
      lifetime(events) {
        if (!events.length) return untilPlay(held(keyOf(period)) ?? [])
        const open = events.filter(({ start, status }) => start && status && !isAtRest(status))
        return Math.min(...open.map(({ start }) => Math.max(dates.diff(start), HOUR / 2)))
      },
      arrived(events) {
        for (const event of shared.get(period) ?? []) {
          Object.assign(event, ...events.filter((live) => live.status && isSameTournament(live, event)))
        }
      },
    })
  }

  /**
   * Returns the next tournament that will start. A tournament that should have started up to 5 minutes ago still
   * counts. No screen uses it so far.
   */
  async function nextGame(week?: Week, force = false): Promise<ScheduleEvent | false> {
    const events = await findByWeek(week, force)
    const coming = events.filter(
      ({ start, status }) => start && status === 'Not Started' && dates.diff(start) + 5 * MINUTE > 0,
    )
    return coming.sort((a, b) => Number(dates.parse(a.start)) - Number(dates.parse(b.start)))[0] ?? false
  }

  const hasExpired = (week?: Week) => cache.isExpired(store, keyOf(numberOf(week)))

  function clearCache(): void {
    shared.clear()
    cache.clear(store)
  }

  return { findByWeek, findByTeam, findByLiveStats, nextGame, hasExpired, clearCache }
})
