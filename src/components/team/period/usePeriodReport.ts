import { reactive, ref } from 'vue'
import { HOUR } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { says } from '@/app/readers'
import { Outdated } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { direction } from '@/app/transitions'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useReportService } from '@/components/game/ReportService'
import { roundOf } from '@/components/game/roundOf'
import { nextReload } from '@/components/live/nextReload'
import { useLiveStatus } from '@/components/live/useLiveStatus'
import type { CheckResult } from '@/components/live/useNextCheck'
import { usePeriodLoop } from '@/components/live/usePeriodLoop'
import { isActive, isBasic, seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useTeam } from '@/components/team/useTeam'
import { useLiveFeed, type Feed, type FeedSource } from './useLiveFeed'
import { useLoadedReport, type ReportQuery, type ReportSource, type ShownReport } from './useLoadedReport'
import { useScoreNotices } from './useScoreNotices'

const log = logger('LiveLoop')

type Id = number | string

/** The period and the team that the screen's address names. */
export interface Address {
  /** 0 if the screen shows the current period, whichever that is. */
  week: number
  other?: Id
  /** True if this screen confirms a purchase. It then shows no notice about upgrades. */
  isConfirmation?: boolean
}

/** The reason why a screen has no report. */
export type Trouble = 'connection' | 'access' | 'failure'

type Arrived = { arrived: number }

interface Options<Report extends Arrived, Live extends Feed> extends ReportSource<Report>, FeedSource<Live> {
  shown: ShownReport & { teams: unknown[] }
  address: Address
  /** True if the cache has no fresh copy of the report. */
  hasExpired(week: number, other?: Id): boolean
  /** True if the report must be loaded again although it is fresh, because the lineup has changed. */
  isOutdated?(): boolean
  /**
   * Loads more data for the report, such as the teams' records. `isCurrent` returns false once another report is
   * requested.
   */
  loadMore?(force: boolean, isCurrent: () => boolean): Promise<void>
  /**
   * True if teams with the Basic package may see the period that is being scored, provided that the address names it.
   */
  showsRunning?: boolean
  /** Keeps the display on while a tournament is played. */
  keepsAwake?: boolean
}

const isNotBasic: typeof isActive = (team) => !isBasic(team)

/**
 * Keeps the report of a week or playoff round on a screen up to date. It finds out which period to show, loads the
 * report, and adds live points until the report must be loaded again. `docs/live-scores.md` shows how the parts work
 * together.
 */
export function usePeriodReport<Report extends Arrived, Live extends Feed>(options: Options<Report, Live>) {
  const { shown, address, hasExpired, isOutdated = () => false, loadMore, showsRunning, keepsAwake } = options
  const settings = useSettingsService()
  const game = useGameService()
  const { team } = useTeam()
  const notices = useScoreNotices()
  // Keep this before `usePeriodLoop`, whose first run already calls `isInView`.
  const isInView = useInView()
  const report = useLoadedReport(options)
  const live = useLiveFeed(report, options, isInView)
  const calendar = reactive({ current: game.getCurrent(), isScored: false })
  const trouble = ref<Trouble>()

  onScreen({ leaving: () => (requested = undefined) })
  const loop = usePeriodLoop({
    pass,
    wait,
    waitAfterFailures: HOUR,
    allowed: mayLoad,
    keepsAwake,
    onBatteryCritical: showBatteryNotice,
  })

  // ------------------------------------------------------------- which period to show

  function mayLoad(): boolean {
    return !!team.value?.code && useLoginService().isLoggedIn()
  }

  /**
   * Checks an access rule for the selected team. If the screen shows another team of the same member, checks it for
   * that team, too.
   */
  function hasAccess(rule: typeof isActive, other = shown.other): boolean {
    const own = other && useLoginService().getTeam(other)
    return rule(team.value) && (!own || !own.code || rule(own))
  }

  const isScored = (week: number) => !!week && !!game.isScoring(week)
  const canFollow = () =>
    isInView() &&
    settings.hasLive &&
    isScored(shown.week) &&
    shown.week === wantedWeek() &&
    hasAccess(seesLiveScores)

  /** The period that the screen should show. 0 if the team has no access to scores, or outside the season. */
  function wantedWeek(): number {
    if (!isActive(team.value)) return 0
    return address.week || (hasAccess(isNotBasic) ? game.getCurrent() : game.hasStarted()) || 0
  }

  function readCalendar(): void {
    calendar.current = game.getCurrent()
    calendar.isScored = isScored(shown.week)
  }

  // ------------------------------------------------------------- loading and checking, again and again

  /**
   * The report that the member has asked for, by a tap or by pulling down. `request()` loads it, so the next `pass()`
   * chooses no other.
   */
  let requested: ReportQuery | undefined
  /** The running load. Resolves with true once the report is on the screen. */
  let loading = Promise.resolve(false)
  /**
   * The error of the last load. The next `pass()` loads the report again, unless live feeds keep the screen up to
   * date.
   */
  let failure: unknown
  /** When the server makes new reports, in ms on the device's clock. */
  let newReportsAt = Infinity

  /** Loads a report at once. Resolves with true when it is on the screen. */
  async function request(query: ReportQuery): Promise<boolean> {
    if (!isInView() || !mayLoad()) return false
    requested = query
    // If the member has pulled down, `PullToRefresh` tells them of a failure.
    loading = load(query, !query.force)
    void loop.run()
    return loading
  }

  async function pass(entered: boolean, isCurrent: () => boolean): Promise<CheckResult> {
    let query = requested
    requested = undefined
    if (!query) {
      query = (entered ? queryOnEntry() : undefined) ?? queryDue()
      if (query) loading = load(query)
    }
    readCalendar()
    // If the phone is offline, don't force a second request after the first has failed.
    const force = () => !!query?.force && settings.online
    // The report may still be loading since an earlier `pass()`.
    if (shown.isLoading) {
      const isLoaded = await loading
      if (!isCurrent()) return 'unchanged'
      if (isLoaded) void loadAround(force())
    }
    if (canFollow() && shown.isKnown) return live.check(force())
    live.stop()
    if (failure) throw failure
    return 'unchanged'
  }

  async function wait(result: CheckResult = 'unchanged', batteryFactor: number): Promise<number | undefined> {
    if (!shown.isKnown) return undefined
    const reload = nextReload(situation(batteryFactor))?.after ?? Infinity
    const untilReports = newReportsAt - Date.now()
    const check = canFollow()
      ? await live.untilNextCheck({ result, week: shown.week, untilReports, batteryFactor })
      : Infinity
    return Math.min(reload, check)
  }

  const situation = (batteryFactor = 1) => ({
    week: shown.week,
    wantedWeek: wantedWeek(),
    isFixed: address.week > 0,
    isNewPeriod: calendar.current !== game.getCurrent(),
    isScored: isScored(shown.week),
    seesLive: hasAccess(seesLiveScores),
    isMismatch: live.isMismatch(),
    isExpired: hasExpired(shown.week, shown.other),
    isEmpty: !shown.teams.length,
    sinceRequest: report.sinceRequest(),
    untilReports: newReportsAt - Date.now(),
    batteryFactor,
  })

  /** The last result of `wantedWeek()`. `shown.week` may be an earlier period, if this one has no report yet. */
  let lastWanted: number | undefined

  /** Returns the report to load now, or `undefined` if the one on the screen is still good. */
  function queryDue(): ReportQuery | undefined {
    const query = { week: wantedWeek(), other: shown.other }
    lastWanted = query.week
    if (!shown.isKnown || (failure && !canFollow())) {
      // After a failure, force a request: the cache may hold the answer that failed.
      return refusal(query) ? undefined : { ...query, force: !!failure }
    }
    const reload = nextReload(situation())
    return reload && reload.after <= 0 ? { ...query, force: reload.force } : undefined
  }

  /** Returns the report to load when the member opens the screen, since the team or the period may have changed. */
  function queryOnEntry(): ReportQuery | undefined {
    const week = wantedWeek()
    // If the member comes back from a golfer's page, show the same matchup again. If they tap the tab, show their
    // own.
    const other = lastWanted !== undefined && direction() === 'back' ? shown.other : address.other
    if (!address.week && week < (game.getCurrent() || 0)) notices.offerLive()
    if (week !== lastWanted || String(other ?? '') !== String(shown.other ?? '')) {
      report.drop()
      Object.assign(shown, { week, playoffs: roundOf(week), other })
    }
    lastWanted = week
    if (shown.isKnown && isOutdated()) return { week, other, force: true }
    const isNew = calendar.current !== game.getCurrent()
    return !shown.isKnown || isNew || hasExpired(shown.week, other) ? { week, other } : undefined
  }

  // ------------------------------------------------------------- loading

  /** Returns why the team may not see a report: "access" if it never may, "time" if it may after the period. */
  function refusal({ week, other }: ReportQuery): 'access' | 'time' | undefined {
    if (!hasAccess(isActive, other)) return 'access'
    const isTooSoon =
      !hasAccess(isNotBasic, other) && (week ? isScored(week) && !showsRunning : !!game.isScoring())
    return isTooSoon ? 'time' : undefined
  }

  async function load(query: ReportQuery, isRequested = false): Promise<boolean> {
    failure = undefined
    const refused = refusal(query)
    if (refused) {
      report.drop()
      shown.other = query.other
      trouble.value = query.other ? 'access' : undefined
      // During the season's first period, `week` is 0 for a Basic team. Don't tell it that access is denied.
      if (refused === 'access' || query.week) notices.showDenied()
      return false
    }
    // Show this notice before the report arrives. Later it would push the report down.
    if (!address.isConfirmation) notices.remindOfAccess(team.value, isScored(query.week || shown.week))
    try {
      await report.load(query)
    } catch (reason) {
      if (!(reason instanceof Outdated)) fail(reason, isRequested)
      return false
    }
    trouble.value = undefined
    // One second is added, so that the cached report has surely expired by then.
    newReportsAt = Date.now() + (useReportService().getExpiration() ?? Infinity) + 1000
    readCalendar()
    return true
  }

  /** Handles a failed load. A report that is on the screen stays there. */
  function fail(reason: unknown, isRequested: boolean): void {
    log.warn('No report:', reason)
    const isDenied = says(String(reason), ['access denied', 'permission denied'])
    if (!isDenied) failure = reason
    if (shown.isKnown) {
      if (isRequested) $flash.untilOnline(reason)
    } else if (!isDenied) trouble.value = settings.online ? 'failure' : 'connection'
    else if (hasAccess(seesLiveScores)) trouble.value = 'access'
    else notices.showRefused(team.value)
  }

  /** Loads the schedule and more data for a new report. If this fails, the screen works without them. */
  async function loadAround(force: boolean): Promise<void> {
    const { week } = shown
    if (!week) return
    const version = report.version()
    await Promise.allSettled([
      hasAccess(seesLiveScores) && live.schedule.load(week, force),
      loadMore?.(force, () => version === report.version()),
    ])
  }

  // ------------------------------------------------------------- notices

  function showBatteryNotice(): void {
    if (hasAccess(seesLiveScores)) $flash.info('Battery low. Pull down to refresh.')
  }
  listen('battery:ok', () => $flash.clear())

  const liveStatus = useLiveStatus(loop.waiting, () => {
    const own = shown.other && useLoginService().getTeam(shown.other)
    const codes = [team.value?.code, own && own.code].filter((code) => !!code) as string[]
    return { week: shown.week, codes, mayFollow: hasAccess(seesLiveScores) }
  })

  return {
    liveStatus,
    calendar,
    trouble,
    tournaments: live.tournaments,
    isStalled: live.isStalled,
    schedule: live.schedule,
    request,
    refresh: () => request({ week: wantedWeek(), other: shown.other, force: true }),
  }
}

export type PeriodReport = ReturnType<typeof usePeriodReport>
