import { reactive, ref } from 'vue'
import { HOUR } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { says } from '@/app/readers'
import { Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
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

/** What the address of the screen says. */
export interface Address {
  /** 0: the screen shows the current period. */
  week: number
  other?: Id
  /** The page confirms a purchase, so it shows no notice about upgrades. */
  isConfirmation?: boolean
}

/** Why a screen has no report. */
export type Trouble = 'connection' | 'access' | 'failure'

type Arrived = { arrived: number }

interface Options<Report extends Arrived, Live extends Feed> extends ReportSource<Report>, FeedSource<Live> {
  shown: ShownReport & { teams: unknown[] }
  address: Address
  /** There is no fresh copy of the report. */
  hasExpired(week: number, other?: Id): boolean
  /** The report is wrong though it is fresh: the lineup has changed. */
  isOutdated?(): boolean
  /** Loads additions to the report. `isCurrent` turns false when another report is requested. */
  loadMore?(force: boolean, isCurrent: () => boolean): Promise<void>
  /** Basic teams may see a period while it is scored, if the address names it. */
  showsRunning?: boolean
  /** Keeps the display on while a tournament is played. */
  keepsAwake?: boolean
}

const isNotBasic: typeof isActive = (team) => !isBasic(team)

/**
 * Keeps the report of a scoring period on a screen: picks the period, loads its report and loads it again when that
 * is due, and in between writes live feeds into it. `docs/live-scores.md` shows how the parts work together.
 */
export function usePeriodReport<Report extends Arrived, Live extends Feed>(options: Options<Report, Live>) {
  const { shown, address, hasExpired, isOutdated = () => false, loadMore, showsRunning, keepsAwake } = options
  const settings = useSettingsService()
  const game = useGameService()
  const { team } = useTeam()
  const notices = useScoreNotices()
  const report = useLoadedReport(options)
  const live = useLiveFeed(report, options, () => isInView)
  const calendar = reactive({ current: game.getCurrent(), isScored: false })
  const trouble = ref<Trouble>()

  let isInView = false
  // Registered before the loop, whose first pass needs `isInView`.
  onScreen({
    entering: () => (isInView = true),
    leaving() {
      isInView = false
      requested = undefined
    },
  })
  const loop = usePeriodLoop({
    pass,
    wait,
    waitAfterFailures: HOUR,
    allowed: () => !!team.value?.code && useLoginService().isLoggedIn(),
    keepsAwake,
    onBatteryCritical: showBatteryNotice,
  })

  // ------------------------------------------------------------- the period that belongs on the screen

  /** Checks the access code of the selected team and, if another team of the member is shown, of that one. */
  function hasAccess(rule: typeof isActive, other = shown.other): boolean {
    const own = other && useLoginService().getTeam(other)
    return rule(team.value) && (!own || !own.code || rule(own))
  }

  const isScored = (week: number) => !!week && !!game.isScoring(week)
  const canFollow = () =>
    isInView &&
    settings.hasLive &&
    isScored(shown.week) &&
    shown.week === wantedWeek() &&
    hasAccess(seesLiveScores)

  /** 0 for teams without access to scores, and for the current period outside the season. */
  function wantedWeek(): number {
    if (!isActive(team.value)) return 0
    return address.week || (hasAccess(isNotBasic) ? game.getCurrent() : game.hasStarted()) || 0
  }

  function readCalendar(): void {
    calendar.current = game.getCurrent()
    calendar.isScored = isScored(shown.week)
  }

  // ------------------------------------------------------------- one pass after the other

  /** What the member has just asked for, by a tap or a pull: the next pass loads it. */
  let requested: ReportQuery | undefined
  /** True once the report is on the screen. */
  let loading = Promise.resolve(false)
  /** Why the last load failed. It is tried again, unless live feeds can be followed meanwhile. */
  let failure: unknown
  /** When the server builds new reports, on the device's clock. */
  let newReportsAt = Infinity

  /** Loads a report now. Resolves with true once it is on the screen. */
  async function request(query: ReportQuery): Promise<boolean> {
    if (!isInView) return false
    requested = query
    void loop.run()
    return loading
  }

  async function pass(entered: boolean, isCurrent: () => boolean): Promise<CheckResult> {
    const query = requested ?? (entered ? queryOnEntry() : undefined) ?? queryDue()
    const isRequested = !!requested
    requested = undefined
    readCalendar()
    if (query) loading = load(query, isRequested)
    // Offline, one failed request is enough.
    const force = () => !!query?.force && settings.online
    // An earlier pass may have begun the load.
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

  /** The period that the last pass wanted. The server may have answered with an earlier one. */
  let lastWanted: number | undefined

  /** The report to load in this pass; undefined while the one on the screen holds. */
  function queryDue(): ReportQuery | undefined {
    const query = { week: wantedWeek(), other: shown.other }
    lastWanted = query.week
    if (!shown.isKnown || (failure && !canFollow())) {
      // Without `force`, a retry might read the stored answer that has just failed.
      return refusal(query) ? undefined : { ...query, force: !!failure }
    }
    const reload = nextReload(situation())
    return reload && reload.after <= 0 ? { ...query, force: reload.force } : undefined
  }

  /** The same when the screen comes into view, which may change the team or the period. */
  function queryOnEntry(): ReportQuery | undefined {
    const week = wantedWeek()
    // Back from a golfer's page, the same matchup shows again; the tab opens on the member's own.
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

  /** Why the team may not see a report: never, or not yet. */
  function refusal({ week, other }: ReportQuery): 'access' | 'time' | undefined {
    if (!hasAccess(isActive, other)) return 'access'
    const isTooSoon =
      !hasAccess(isNotBasic, other) && (week ? isScored(week) && !showsRunning : !!game.isScoring())
    return isTooSoon ? 'time' : undefined
  }

  async function load(query: ReportQuery, isRequested: boolean): Promise<boolean> {
    failure = undefined
    const refused = refusal(query)
    if (refused) {
      report.drop()
      shown.other = query.other
      trouble.value = query.other ? 'access' : undefined
      // Before a team's first scores there is nothing to be denied.
      if (refused === 'access' || query.week) notices.showDenied()
      return false
    }
    // Before the report comes, which the notice would push down.
    if (!address.isConfirmation) notices.remindOfAccess(team.value, isScored(query.week || shown.week))
    try {
      await report.load(query)
    } catch (reason) {
      if (!(reason instanceof Outdated)) fail(reason, isRequested)
      return false
    }
    trouble.value = undefined
    newReportsAt = Date.now() + (useReportService().getExpiration() ?? Infinity)
    readCalendar()
    return true
  }

  /** Leaves on the screen what is there. */
  function fail(reason: unknown, isRequested: boolean): void {
    log.warn('No report:', reason)
    const isDenied = says(String(reason), ['access denied', 'permission denied'])
    if (!isDenied) failure = reason
    if (shown.isKnown) {
      if (isRequested) $flash.error(reason)
    } else if (!isDenied) trouble.value = settings.online ? 'failure' : 'connection'
    else if (hasAccess(seesLiveScores)) trouble.value = 'access'
    else notices.showRefused(team.value)
  }

  /** Loads the schedule and the additions to a new report. The screen can do without them. */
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
