import { defineStore } from 'pinia'
import { ref } from 'vue'
import { listen } from '@/app/events'
import { count, isRecord, sameId } from '@/app/readers'
import { ask, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { gamePath } from '@/components/game/gamePath'
import { useGameService } from '@/components/game/GameService'
import { useReportService } from '@/components/game/ReportService'
import { isActive } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { teamWithAccess } from '@/components/login/teamWithAccess'
import {
  lastPlayed,
  readSchedule,
  readStandings,
  type ScheduleReport,
  type StandingsReport,
  type StandingsRow,
  type TableKind,
} from './standingsRecord'
import { updateTeamRanks } from './updateTeamRanks'

export type * from './standingsRecord'

type Id = number | string

/** The server's names for the kinds of reports. */
type ReportKind = TableKind | 'matchup'

interface Query<T> {
  kind: ReportKind
  week?: number
  /** Id of the playoff league, if it isn't the selected team's. */
  league?: Id
  force: boolean
  read(reply: Reply): T
  /** Returns the period that a report is about. */
  weekOf(report: T): number | undefined
}

/** Loads standings and the schedule of matchups. */
export const useStandingsService = defineStore('StandingsService', () => {
  const cache = useCacheService()
  const game = useGameService()
  const login = useLoginService()
  const store = openStore('reports')
  /** Numbers all requests. `answered` has, for each report, the number of the newest request that was answered. */
  let requests = 0
  const answered = new Map<string, number>()
  /**
   * True if the member has a buddy league, according to the last report. It may be from an earlier run of the app, so
   * that the tabs don't move when the first report arrives.
   */
  const hasBuddies = ref(cache.get(store, 'buddies', false))
  listen('event:logout', () => (hasBuddies.value = false))

  const join = (...parts: (Id | undefined)[]) =>
    parts.flatMap((part) => (part === undefined ? [] : encodeURIComponent(part))).join('/')
  const keyOf = (kind: ReportKind, week?: Id, league?: Id) =>
    `/team/${join(login.getSelectedTeam()?.id, kind, week, league)}`

  async function load<T extends object>(query: Query<T>): Promise<T> {
    const { kind, week, league, force, read, weekOf } = query
    const team = teamWithAccess(isActive)
    const key = keyOf(kind, week, league)
    const number = ++requests
    const { id } = game.getDetails()
    const path = kind === 'week' ? join(team.id, kind, week, league) : join(team.id, kind)
    return ask({
      store,
      key,
      force,
      anew: true,
      url: `${useSettingsService().apiUrl}${await gamePath()}/team/${path}/`,
      data: {
        game: id,
        teamid: team.id,
        ...(kind === 'standings' && { week }),
        ...(force && { _: Date.now() }),
      },
      emptyIf: ['not available'],
      offline: `No ${kind} reports available.`,
      isWanted: () => sameId(login.getSelectedTeam()?.id, team.id),
      read(reply) {
        // If a newer request was answered first, its report is in the cache. Drop this older reply.
        const newer = number < (answered.get(key) ?? 0) && cache.get<T>(store, key)
        if (newer) return newer
        answered.set(key, number)
        return read(reply)
      },
      maxAge: (report) => useReportService().lifetime(week, weekOf(report)),
    })
  }

  async function loadTable(kind: TableKind, week: number | undefined, force: boolean, league?: Id) {
    const report = await load<StandingsReport>({
      kind,
      week,
      league,
      force,
      read(reply) {
        const report = readStandings(reply)
        const { standings, individual } = report
        updateTeamRanks(kind, standings?.week, individual ?? standings?.teams)
        return report
      },
      weekOf: ({ standings }) => standings?.week,
    })
    if (report.standings) {
      hasBuddies.value = (report.buddies?.teams.length ?? 0) > 1
      cache.set(store, 'buddies', hasBuddies.value)
    }
    return report
  }

  /**
   * Returns the league's standings after a week, by default the latest. `getStandings(true)` asks the server in any
   * case.
   */
  const getStandings = (week?: number | boolean, force = week === true): Promise<StandingsReport> =>
    loadTable('standings', count(week) || undefined, force)

  /** Returns the best 100 teams of a period, by default the current or latest one. */
  const getWeekly = (week?: number, force = false): Promise<StandingsReport> =>
    loadTable('week', count(week) || scored(), force)

  /** Returns the standings of any playoff league after a round. No screen uses it so far. */
  const getPlayoffs = (week: number, league: Id, force = false): Promise<StandingsReport> =>
    loadTable('week', week, force, league)

  const scored = () => count(game.isScoring()) || undefined

  const getSchedule = (force = false): Promise<ScheduleReport> =>
    load({ kind: 'matchup', force, read: readSchedule, weekOf: lastPlayed })

  /** Returns a team's row in the league's standings, by default the selected team's. No screen uses it so far. */
  async function getTeamRecord(
    team: Id | { id: Id } | undefined = login.getSelectedTeam(),
    week?: number,
  ): Promise<StandingsRow | undefined> {
    const current = count(game.getCurrent())
    const id = isRecord(team) ? team.id : team
    const asked = Math.min(count(week) || Infinity, current)
    if (!id || !asked) return undefined
    const { standings } = await getStandings(asked)
    return standings?.teams.find((row) => sameId(row.id, id))
  }

  /** True if the cache has no fresh copy of this report. */
  const hasExpired = (kind: ReportKind = 'standings', week?: Id): boolean =>
    cache.isExpired(store, keyOf(kind, week ?? (kind === 'week' ? scored() : undefined)))

  const clearCache = () => cache.clear(store)

  return {
    hasBuddies,
    getStandings,
    getWeekly,
    getPlayoffs,
    getSchedule,
    getTeamRecord,
    hasExpired,
    clearCache,
  }
})
