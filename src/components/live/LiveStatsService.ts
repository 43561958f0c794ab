import { defineStore } from 'pinia'
import { MINUTE } from '@/app/clock/calendar'
import { logger } from '@/app/logger'
import { count, sameId } from '@/app/readers'
import { ask, isUnreachable, type Renewal, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'
import { isActive, seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { teamWithAccess } from '@/components/login/teamWithAccess'
import { hasEnded } from '@/components/player/scheduleEvent'
import { checkLive } from './checkLive'
import { checkWeek, liveTotal, readFeed, type LiveFeed, type LiveTournament } from './liveRecord'
import { updateTeamPoints } from './updateTeamPoints'
import { lockStartedGolfers, readStartedGolfers, type Lockable, type Started } from './lockStartedGolfers'

export type * from './liveRecord'

const log = logger('LiveStatsService')

type Id = number | string

const NO_STATS = {
  emptyIf: ['no live stats', 'no longer available'],
  offline: 'No live stats available.',
}

interface Query {
  allows: typeof isActive
  /** The team whose matchup is requested; by default the selected one. */
  shown?: Id | false
  week?: number
  /** One tournament instead of all that are in play. */
  event?: Id
  force: boolean
  /** Runs for each new feed, and returns the feed to cache. */
  read(feed: LiveFeed): LiveFeed
}

/** The live feed of a period in play. Screens that request it at the same time share a reply. */
export const useLiveStatsService = defineStore('LiveStatsService', () => {
  const cache = useCacheService()
  const game = useGameService()
  const login = useLoginService()
  const settings = useSettingsService()
  const store = openStore('live')

  /** A team's matchup in a period. By default, the selected team and the period that is being scored. */
  const findByTeamId = (shown?: Id | false, week?: number, force = false): Promise<LiveFeed> =>
    load({ allows: seesLiveScores, shown, week, force, read: readPoints })

  /** One tournament with its golfers, and the matchup of a team. */
  async function findByEventId(
    event: Id,
    week?: number,
    shown?: Id | false,
    force = false,
  ): Promise<LiveTournament> {
    if (!event) throw new Error('No game selected.')
    const read = (feed: LiveFeed) => ({ ...feed, event: feed.event.filter(({ id }) => sameId(id, event)) })
    const feed = await load({ allows: isActive, shown, week, event, force, read })
    return { ...feed, event: feed.event[0] }
  }

  async function load({ allows, shown, week, event, force, read }: Query): Promise<LiveFeed> {
    const other = shown && !sameId(shown, login.getSelectedTeam()?.id) ? shown : undefined
    const team = teamWithAccess(allows, other)
    const period = count(week) || count(game.isScoring())
    checkLive(period)
    const key = ['/live', game.getDetails().id, team.id, other ?? '', period, event ?? ''].join('/')
    const asked = Date.now()
    const feed = await ask<LiveFeed>({
      ...NO_STATS,
      store,
      key,
      force,
      url: `${settings.apiUrl}/javascript/livestats.cgi`,
      data: {
        game: game.getDetails().id,
        event,
        week: period,
        team: team.id,
        rteamid: other,
        ...((!event || force) && { _: Date.now() }),
      },
      isWanted: () => sameId(login.getSelectedTeam()?.id, team.id),
      read: (reply) => read(readFeed(reply, context(period))),
      maxAge: ({ event: [played] }) => (event && hasEnded(played?.status) ? 30 * MINUTE : undefined),
    })
    return { ...feed, isOld: feed.arrived < asked && (!settings.online || cache.isExpired(store, key)) }
  }

  function context(week: number) {
    const { url = '', leagueId = 7 } = game.getDetails()
    const sport = /^\/[^/]+(?=\/)/.exec(url)?.[0] ?? '/golf'
    return {
      week,
      inPlayoffs: !!game.isInPlayoffs(week),
      photos: `${sport}/images/playerphotos/${leagueId}/`,
    }
  }

  function readPoints(feed: LiveFeed): LiveFeed {
    const points = liveTotal(feed, login.getSelectedTeam()?.id)
    if (points !== undefined) updateTeamPoints(feed.week, points)
    return feed
  }

  /** The golfers who have begun to play. By default, in the period that allows trades while it is scored. */
  async function findAll(week?: number, force: Renewal = false): Promise<Started> {
    const period = count(week) || count(game.isFlexTrading())
    checkLive(period)
    const { id } = game.getDetails()
    return ask({
      ...NO_STATS,
      store,
      key: `/live/${id}/players/${period}`,
      force,
      url: `${settings.sslUrl}/javascript/liveplayers.cgi`,
      data: { game: id, week: period, _: Date.now(), team: login.getSelectedTeam()?.id },
      isPublic: true,
      read(reply: Reply) {
        checkWeek(reply, period)
        return readStartedGolfers(reply)
      },
    })
  }

  /** Locks the golfers who have begun to play and unlocks the others. Resolves with the number of changes. */
  async function filter(players: Lockable[], week?: number, force: Renewal = false): Promise<number> {
    try {
      return lockStartedGolfers(players, await findAll(week, force))
    } catch (reason) {
      if (force === 'certain' && isUnreachable(reason)) throw reason
      log.warn('Locks left as they were:', reason)
      return 0
    }
  }

  const clearCache = () => cache.clear(store)

  return { findAll, findByTeamId, findByEventId, filter, clearCache }
})
