import { defineStore } from 'pinia'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { logger } from '@/app/logger'
import { count, records, sameId } from '@/app/readers'
import { ask, Outdated, ServiceError, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'
import { useReportService } from '@/components/game/ReportService'
import { readScoredGolfer, type ScoredGolfer } from '@/components/live/scoredGolfer'
import { updateTeamPoints } from '@/components/live/updateTeamPoints'
import { isActive } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { teamWithAccess } from '@/components/login/teamWithAccess'
import { hasEnded, readTournament, type ScheduleEvent } from '@/components/player/scheduleEvent'
import { useTeamService } from '@/components/team/TeamService'
import { readBoxscore, type BoxscoreReport } from './boxscoreRecord'
import { withLineup } from './withLineup'

export type * from './boxscoreRecord'

const log = logger('BoxscoreService')

type Id = number | string

/** A tournament and its golfers. */
interface TournamentReport {
  week: number
  event: ScheduleEvent
  /** Missing if the server sent no golfers. */
  player?: ScoredGolfer[]
  /** When the server's reply arrived, in ms on the device's clock. */
  arrived: number
}

const isId = (id: Id) => /^\w+$/.test(String(id))

/** Loads the matchups and tournaments of a period. */
export const useBoxscoreService = defineStore('BoxscoreService', () => {
  const cache = useCacheService()
  const game = useGameService()
  const login = useLoginService()
  const settings = useSettingsService()
  const store = openStore('boxscore')

  const fresh = (force: boolean) => (force ? { _: Date.now() } : {})

  // ---------------------------------------------------------------- matchups

  /**
   * Finds out which matchup to load, and its key in the cache. `shown` is the id of the other team whose matchup it
   * is, or `undefined` for the selected team's own.
   */
  function matchupQuery(week?: number | false, other?: Id | false) {
    const team = login.getSelectedTeam()
    const shown = other && !sameId(other, team?.id) ? other : undefined
    const period = count(week) || count(game.isScoring()) || undefined
    return { team, shown, period, key: `/team/${team?.id}/${period ?? ''}/${shown ?? ''}` }
  }

  /**
   * Returns a team's matchup, by default the selected team's. Without a week, the server chooses the current or
   * latest one.
   */
  async function getBoxscore(
    week?: number | false,
    other?: Id | false,
    force = false,
  ): Promise<BoxscoreReport> {
    const { shown, period, key } = matchupQuery(week, other)
    const team = teamWithAccess(isActive, shown)
    if (shown && !isId(shown)) throw new Error('No boxscore available.')
    const asked = Date.now()
    const report = await ask({
      store,
      key,
      force,
      ...address(team.id, period, shown, force),
      emptyIf: ['no reports', 'not available'],
      offline: 'No boxscore available.',
      isWanted: () => sameId(login.getSelectedTeam()?.id, team.id),
      read: (reply) => read(reply, shown ?? team.id),
      maxAge: ({ boxscore }) => useReportService().lifetime(period, boxscore?.week),
    })
    return report.arrived < asked && !shown ? withTrades(report, period) : report
  }

  function address(team: Id, week: number | undefined, other: Id | undefined, force: boolean) {
    const { id, url } = game.getDetails()
    if (!url) {
      const data = { game: id, teamid: team, week, rteamid: other, ...fresh(force) }
      return { url: `${settings.apiUrl}/scripts/boxscore.cgi`, data }
    }
    const path = ['team', team, 'boxscore', week, other].filter((part) => part !== undefined)
    return { url: `${settings.apiUrl}${url}/${path.join('/')}/`, data: fresh(force) }
  }

  function read(reply: Reply, shown: Id): BoxscoreReport {
    const report = readBoxscore(reply)
    const { week, team } = report.boxscore ?? {}
    if (team && !team.some(({ id }) => sameId(id, shown))) throw new ServiceError('No boxscore available.')
    const own = team?.find(({ id }) => sameId(id, login.getSelectedTeam()?.id))
    if (week && own && !own.disqualified) updateTeamPoints(week, own.total ?? 0)
    return report
  }

  /** If golfers were traded after this report was cached, returns the report with the new lineup. */
  async function withTrades(report: BoxscoreReport, period?: number): Promise<BoxscoreReport> {
    if (!period || game.isFlexTrading() !== period || report.boxscore?.week !== period) return report
    try {
      const { team, arrived } = await useTeamService().getRoster()
      return arrived > report.arrived ? withLineup(report, team, arrived) : report
    } catch (reason) {
      if (reason instanceof Outdated) throw reason
      log.warn('[BOX] Lineup of now not known:', reason)
      return report
    }
  }

  /** True if the cache has no fresh copy of this matchup. */
  function hasExpired(week?: number | false, other?: Id | false): boolean {
    const { team, key } = matchupQuery(week, other)
    return !team || cache.isExpired(store, key)
  }

  // ---------------------------------------------------------------- tournaments

  /** Returns a tournament, by default one of the period that is being scored. */
  async function getEvent(id: Id, week?: number, force = false): Promise<TournamentReport> {
    if (!id) throw new Error('No game selected.')
    teamWithAccess(isActive)
    const period = count(week) || count(game.isScoring())
    if (!period) throw new Error('Scoring not on.')
    if (!settings.hasLive) throw new Error('Live scoring not supported.')
    if (settings.paused) throw new Error('App is now paused.')
    if (!isId(id)) throw new Error('Event not found.')
    const { id: contest, url } = game.getDetails()
    return ask({
      store,
      key: `/game/${contest}/${period}/${id}`,
      force,
      url: `${settings.apiUrl}${url ? `${url}/schedule/${period}/${id}` : '/scripts/showschedule.cgi'}`,
      data: { ...(!url && { game: contest, week: period, event: id }), ...fresh(force) },
      emptyIf: 'any',
      offline: 'No event data available.',
      read: (reply) => readReport(reply, id, period),
      maxAge: ({ event }) => untilNews(event, period),
    })
  }

  function untilNews({ status, finished }: ScheduleEvent, period: number): number {
    if (finished && useDateService().diff(finished as string) > -HOUR) return 10 * MINUTE
    return hasEnded(status) ? useReportService().lifetime(period, period) : 30 * MINUTE
  }

  const clearCache = () => cache.clear(store)

  return { getBoxscore, hasExpired, getEvent, clearCache }
})

function readReport({ event, player }: Reply, wanted: Id, week: number): TournamentReport {
  const found = records(event).find(({ id }) => sameId(id, wanted))
  if (!found) throw new ServiceError('Event not found.')
  const golfers = records(player).filter(({ id }) => id)
  return {
    week,
    event: readTournament(found),
    ...(player ? { player: golfers.map(readScoredGolfer) } : {}),
    arrived: Date.now(),
  }
}
