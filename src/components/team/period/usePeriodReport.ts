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
import type { Look } from '@/components/live/useNextLook'
import { usePeriodLoop } from '@/components/live/usePeriodLoop'
import { isActive, isBasic, seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useTeam } from '@/components/team/useTeam'
import { useLiveFeed, type Feed, type FeedSource } from './useLiveFeed'
import { useLoadedReport, type Question, type ReportSource } from './useLoadedReport'
import { useScoreNotices } from './useScoreNotices'

const log = logger('LiveLoop')

type Id = number | string

/** What the address of the screen names. */
export interface Address {
  /** 0: the period follows the calendar. */
  week: number
  other?: Id
  /** Something was just bought: no word of what else there is to buy. */
  isConfirmation?: boolean
}

/** Why there is nothing to see. */
export type Trouble = 'connection' | 'access' | 'failure'

type Told = { arrived: number }

interface Options<Report extends Told, Live extends Feed> extends ReportSource<Report>, FeedSource<Live> {
  address: Address
  /** Is there no fresh copy of the report? */
  hasExpired(week: number, other?: Id): boolean
  /** Something else than time has made wrong what is shown. */
  isOutdated?(): boolean
  /** What belongs to the report and may come later; `counts` until another one is asked for. */
  loadMore?(force: boolean, counts: () => boolean): Promise<void>
  /** A Basic team may see a period that is being scored, when the address names it. */
  showsRunning?: boolean
  /** The display stays on while something is played. */
  keepsAwake?: boolean
}

const isNotBasic: typeof isActive = (team) => !isBasic(team)

/** The report of a period that belongs on a screen: loaded when it is due, live between. */
export function usePeriodReport<Report extends Told, Live extends Feed>(options: Options<Report, Live>) {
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
  // Before the loop's own signals: its first pass counts on it.
  onScreen({
    entering: () => (isInView = true),
    leaving() {
      isInView = false
      wish = undefined
    },
  })
  const loop = usePeriodLoop({
    pass,
    wait,
    lost: HOUR,
    allowed: () => !!team.value?.code && useLoginService().isLoggedIn(),
    keepsAwake,
    exhausted: tellBattery,
  })

  // ------------------------------------------------------------- what belongs here now

  /** Does the team's access code allow it, and that of another of the member's teams that is shown? */
  function may(rule: typeof isActive, other = shown.other): boolean {
    const own = other && useLoginService().getTeam(other)
    return rule(team.value) && (!own || !own.code || rule(own))
  }

  const isScored = (week: number) => !!week && !!game.isScoring(week)
  const canFollow = () =>
    isInView && settings.hasLive && isScored(shown.week) && shown.week === wantedWeek() && may(seesLiveScores)

  /** 0 before there is a period for this team, and for one that sees no scores at all. */
  function wantedWeek(): number {
    const current = game.getCurrent()
    if (!current || !isActive(team.value)) return 0
    return address.week || (may(isNotBasic) ? current : game.hasStarted()) || 0
  }

  function readCalendar(): void {
    calendar.current = game.getCurrent()
    calendar.isScored = isScored(shown.week)
  }

  // ------------------------------------------------------------- one look after the other

  /** The member's wish goes before what is due. */
  let wish: Question | undefined
  let loading = Promise.resolve(false)
  /** Why the last load came to nothing: it is tried again, unless live feeds do meanwhile. */
  let failure: unknown
  /** When the server makes its reports anew, on the device's clock. */
  let reportsAt = Infinity

  /** True once it is on the screen. */
  async function ask(question: Question): Promise<boolean> {
    if (!isInView) return false
    wish = question
    void loop.run()
    return loading
  }

  async function pass(entered: boolean, goesOn: () => boolean): Promise<Look> {
    const question = wish ?? (entered ? questionAtEntry() : undefined) ?? questionDue()
    const isWish = !!wish
    wish = undefined
    readCalendar()
    if (question) loading = load(question, isWish)
    // Without a connection one request is enough.
    const force = () => !!question?.force && settings.online
    // An earlier pass may have begun it.
    if (shown.isLoading) {
      const isLoaded = await loading
      if (!goesOn()) return 'same'
      if (isLoaded) void loadAround(force())
    }
    if (canFollow() && shown.isKnown) return live.look(force())
    live.rest()
    if (failure) throw failure
    return 'same'
  }

  async function wait(look: Look = 'same', batteryFactor: number): Promise<number | undefined> {
    if (!shown.isKnown) return undefined
    const reload = nextReload(situation(batteryFactor))?.after ?? Infinity
    const reports = reportsAt - Date.now()
    const next = canFollow()
      ? await live.untilLook({ look, week: shown.week, reports, batteryFactor })
      : Infinity
    return Math.min(reload, next)
  }

  const situation = (batteryFactor = 1) => ({
    week: shown.week,
    wanted: wantedWeek(),
    isFixed: address.week > 0,
    isNewPeriod: calendar.current !== game.getCurrent(),
    isScored: isScored(shown.week),
    seesLive: may(seesLiveScores),
    isUnfit: live.isUnfit(),
    isExpired: hasExpired(shown.week, shown.other),
    since: report.since(),
    reports: reportsAt - Date.now(),
    batteryFactor,
  })

  /** The period that was asked for last. */
  let sought: number | undefined

  function questionDue(): Question | undefined {
    const question = { week: wantedWeek(), other: shown.other }
    sought = question.week
    if (!shown.isKnown || (failure && !canFollow())) return refusal(question) ? undefined : question
    const reload = nextReload(situation())
    return reload && reload.after <= 0 ? { ...question, force: reload.force } : undefined
  }

  /** Nothing while the report is as it should be. */
  function questionAtEntry(): Question | undefined {
    const week = wantedWeek()
    // One step back from a golfer leads to the matchup where he was found; the tab opens on one's own.
    const other = sought !== undefined && direction() === 'back' ? shown.other : address.other
    if (!address.week && week < (game.getCurrent() || 0)) notices.tellLater()
    if (week !== sought || String(other ?? '') !== String(shown.other ?? '')) {
      report.drop()
      Object.assign(shown, { week, playoffs: roundOf(week), other })
    }
    sought = week
    if (shown.isKnown && isOutdated()) return { week, other, force: true }
    const isNew = calendar.current !== game.getCurrent()
    return !shown.isKnown || isNew || hasExpired(shown.week, other) ? { week, other } : undefined
  }

  // ------------------------------------------------------------- loading

  /** Why a team may not see it, or not yet. */
  function refusal({ week, other }: Question): 'access' | 'time' | undefined {
    if (!may(isActive, other)) return 'access'
    const isTooSoon = !may(isNotBasic, other) && (week ? isScored(week) && !showsRunning : !!game.isScoring())
    return isTooSoon ? 'time' : undefined
  }

  async function load(question: Question, isWish: boolean): Promise<boolean> {
    failure = undefined
    const refused = refusal(question)
    if (refused) {
      report.drop()
      shown.other = question.other
      trouble.value = question.other ? 'access' : undefined
      // Before a team's first scores there is nothing to be denied.
      if (refused === 'access' || question.week) notices.tellDenied()
      return false
    }
    try {
      await report.load(question)
    } catch (reason) {
      if (!(reason instanceof Outdated)) fail(reason, isWish)
      return false
    }
    trouble.value = undefined
    reportsAt = Date.now() + (useReportService().getExpiration() ?? Infinity)
    readCalendar()
    if (!address.isConfirmation) notices.tellAccess(team.value, calendar.isScored)
    return true
  }

  /** What is on the screen stays there. */
  function fail(reason: unknown, isWish: boolean): void {
    log.warn('No report:', reason)
    const isDenied = says(String(reason), ['access denied', 'permission denied'])
    if (!isDenied) failure = reason
    if (shown.isKnown) {
      if (isWish) $flash.error(reason)
    } else if (!isDenied) trouble.value = settings.online ? 'failure' : 'connection'
    else if (may(seesLiveScores)) trouble.value = 'access'
    else notices.tellRefused(team.value)
  }

  async function loadAround(force: boolean): Promise<void> {
    const { week } = shown
    if (!week) return
    const version = report.version()
    await Promise.allSettled([
      may(seesLiveScores) && live.schedule.load(week, force),
      loadMore?.(force, () => version === report.version()),
    ])
  }

  // ------------------------------------------------------------- what happens around

  function tellBattery(): void {
    if (may(seesLiveScores)) $flash.info('Battery low. Pull down to refresh.')
  }
  listen('battery:ok', () => $flash())

  const status = useLiveStatus(loop.waiting, () => {
    const own = shown.other && useLoginService().getTeam(shown.other)
    const codes = [team.value?.code, own && own.code].filter((code) => !!code) as string[]
    return { week: shown.week, codes, mayFollow: may(seesLiveScores) }
  })

  return {
    liveStatus: status,
    calendar,
    trouble,
    tournaments: live.tournaments,
    isSilent: live.isSilent,
    schedule: live.schedule,
    /** The member wants it now; true once it is on the screen. */
    ask,
    refresh: () => ask({ week: wantedWeek(), other: shown.other, force: true }),
  }
}

export type PeriodReport = ReturnType<typeof usePeriodReport>
