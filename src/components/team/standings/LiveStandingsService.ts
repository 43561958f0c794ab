import { defineStore } from 'pinia'
import { count, sameId } from '@/app/readers'
import { ask, ServiceError } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'
import { checkLive } from '@/components/live/checkLive'
import { seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { teamWithAccess } from '@/components/login/teamWithAccess'
import { readLive, type LiveStandings } from './liveStandingsRecord'
import type { TableKind } from './standingsRecord'
import { updateTeamRanks } from './updateTeamRanks'

export type * from './liveStandingsRecord'

type Id = number | string

interface Query {
  kind: TableKind
  week?: number
  /** Id of the playoff league, if it isn't the selected team's. */
  league?: Id
  force: boolean
}

/** Loads live standings while a period is scored. Screens that ask at the same time share one request. */
export const useLiveStandingsService = defineStore('LiveStandingsService', () => {
  const cache = useCacheService()
  const game = useGameService()
  const login = useLoginService()
  const settings = useSettingsService()
  const store = openStore('livestandings')

  /** Returns the live standings of the selected team's league, by default in the period that is being scored. */
  const findByLeagueId = (week?: number, force = false) => load({ kind: 'standings', week, force })

  /** Returns the best 100 teams of all leagues, the member's buddies and the row of the selected team. */
  const findByWeek = (week?: number, force = false) => load({ kind: 'week', week, force })

  /** Returns the live standings of a playoff league, by default the selected team's. No screen uses it so far. */
  const findByPlayoffId = (week?: number, league?: Id, force = false) =>
    load({ kind: 'week', week, league, force })

  async function load({ kind, week, league, force }: Query): Promise<LiveStandings> {
    const team = teamWithAccess(seesLiveScores)
    const period = count(week) || count(game.isScoring())
    checkLive(period)
    if (!game.isScoring(period)) throw new Error(`Not scoring week #${period}.`)
    const { id } = game.getDetails()
    const key = ['/live', id, kind, team.id, period, league ?? ''].join('/')
    const asked = Date.now()
    const feed = await ask({
      store,
      key,
      force,
      url: `${settings.apiUrl}/javascript/livestandings.cgi`,
      data: {
        game: id,
        ...(kind === 'week' && { week: period }),
        _: Date.now(),
        team: team.id,
        rleagueid: league,
      },
      emptyIf: ['no standings', 'no longer available'],
      offline: 'No live stats available.',
      isWanted: () => sameId(login.getSelectedTeam()?.id, team.id),
      read(reply) {
        const feed = readLive(reply, period, kind)
        if (league && !sameId(feed.standings?.id, league)) throw new ServiceError('No live stats available.')
        updateTeamRanks(kind, feed.week, feed.own ?? feed.standings?.teams)
        return feed
      },
    })
    return { ...feed, isOld: feed.arrived < asked && (!settings.online || cache.isExpired(store, key)) }
  }

  const clearCache = () => cache.clear(store)

  return { findByLeagueId, findByWeek, findByPlayoffId, clearCache }
})
