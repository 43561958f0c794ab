import { reactive, ref } from 'vue'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { markChanged } from '@/app/markChanged'
import { says } from '@/app/readers'
import { Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { roundOf } from '@/components/game/roundOf'
import { useLiveStatsService, type LiveTournament } from '@/components/live/LiveStatsService'
import { isUnderWay } from '@/components/live/liveTournaments'
import { useLiveStatus } from '@/components/live/useLiveStatus'
import { endWithPeriod } from '@/components/live/useNextCheck'
import { usePeriodLoop } from '@/components/live/usePeriodLoop'
import { isActive, seesLiveScores } from '@/components/login/access'
import { hasBegun, hasEnded } from '@/components/player/scheduleEvent'
import { useLoadedReport, type ShownReport } from '@/components/team/period/useLoadedReport'
import type { Trouble } from '@/components/team/period/usePeriodReport'
import { useScoreNotices } from '@/components/team/period/useScoreNotices'
import { useTeam } from '@/components/team/useTeam'
import { findTournament, type FoundTournament } from './findTournament'
import { followTournament, tournamentWait, type Tournament } from './tournamentFeed'

const log = logger('BoxscoreEventCtrl')

/** Keeps a tournament on the screen: loads it once, then updates it from the live feed. */
export function useTournament(id: string, week: number) {
  const settings = useSettingsService()
  const game = useGameService()
  const { findByEventId } = useLiveStatsService()
  const { team } = useTeam()
  const notices = useScoreNotices()
  const shown = reactive<Tournament & ShownReport>({
    week,
    playoffs: roundOf(week),
    teams: [],
    golfers: [],
    isLoading: false,
    isKnown: false,
  })
  const trouble = ref<Trouble>()
  /** True while golfers are on the course and their points are up to date. */
  const isLive = ref(false)
  const current = ref(game.getCurrent())
  const report = useLoadedReport<FoundTournament>({
    shown,
    findReport: (query) => findTournament(id, query),
    showReport,
    clear: () => void Object.assign(shown, { event: undefined, teams: [], golfers: [] }),
  })
  /** True if the member has pulled to refresh. The next `pass()` then asks the server. */
  let isRequested = false
  const loop = usePeriodLoop({
    pass,
    wait,
    allowed: () => !!team.value?.code,
    onBatteryCritical: showBatteryNotice,
  })

  // ------------------------------------------------------------- loading and checking, again and again

  const canFollow = () =>
    settings.hasLive &&
    !!game.isScoring(shown.week) &&
    seesLiveScores(team.value) &&
    !!shown.event &&
    !hasEnded(shown.event.status)

  /**
   * True if the screen shows a tournament in progress, but scoring has ended meanwhile, for example while the phone
   * was asleep. Live feeds no longer include it, so its result must be loaded.
   */
  const lacksOutcome = () => {
    const { status } = shown.event ?? {}
    return hasBegun(status) && !hasEnded(status) && !game.isScoring(shown.week)
  }

  async function pass(entered: boolean, isCurrent: () => boolean): Promise<void> {
    const force = isRequested
    isRequested = false
    if (!seesLiveScores(team.value)) return refuse(entered || force || shown.isKnown)
    const isNewPeriod = entered && current.value !== game.getCurrent()
    current.value = game.getCurrent()
    if (force || isNewPeriod || !shown.isKnown || lacksOutcome()) await load(force, lacksOutcome())
    else if (canFollow()) await check(isCurrent)
    else isLive.value = false
  }

  function wait(_: void, batteryFactor: number): number | undefined {
    if (!canFollow()) return undefined
    const { status, start } = shown.event!
    const next = tournamentWait({
      status,
      start: useDateService().diff(start),
      isLive: isLive.value,
      batteryFactor,
    })
    return next && endWithPeriod(next, shown.week)
  }

  async function check(isCurrent: () => boolean): Promise<void> {
    try {
      let feed = await findByEventId(id, shown.week)
      // Don't use a cached feed that is older than the report: the points would go back.
      if (!feed.isOld && feed.arrived < report.arrivedAt())
        feed = await findByEventId(id, shown.week, false, true)
      if (feed.isOld) throw new Error('Not connected.')
      if (isCurrent()) markChanged(follow(feed))
    } catch (reason) {
      stop(reason)
    }
  }

  /**
   * Ends live scoring on this screen. Throws the error again, so that the next check comes soon, unless the error
   * only says that there are no live scores.
   */
  function stop(reason: unknown): void {
    isLive.value = false
    if (!says(String(reason), ['no live stats', 'no longer available'])) throw reason
  }

  function follow(feed: LiveTournament) {
    isLive.value = isUnderWay(feed.event?.status)
    return followTournament(shown, feed)
  }

  // ------------------------------------------------------------- loading

  /** The error if the live feed failed while the tournament was loading. */
  let feedError: unknown

  async function load(isRequested: boolean, isOutdated: boolean): Promise<void> {
    feedError = undefined
    try {
      await report.load({ week: shown.week, force: isRequested || isOutdated })
      trouble.value = undefined
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('No tournament:', reason)
      const isDenied = says(String(reason), ['access denied'])
      trouble.value = isDenied ? 'access' : settings.online ? 'failure' : 'connection'
      if (!isDenied) throw reason
    }
    if (feedError) stop(feedError)
  }

  function showReport({ week, event, teams, golfers, feed, ...found }: FoundTournament): void {
    feedError = feed?.isOld ? new Error('Not connected.') : found.feedError
    Object.assign(shown, { week, playoffs: roundOf(week), event, teams, golfers })
    isLive.value = false
    if (feed && !feed.isOld) follow(feed)
  }

  function refuse(showNotice: boolean): void {
    report.drop()
    trouble.value = 'access'
    if (!showNotice) return
    if (isActive(team.value)) notices.offerLive()
    else notices.showDenied()
  }

  // ------------------------------------------------------------- notices

  function showBatteryNotice(): void {
    if (canFollow()) $flash.info('Battery low. Pull down to refresh.')
  }
  listen('battery:ok', () => $flash.clear())
  listen('app:offline', () => (isLive.value = false))

  async function refresh(): Promise<void> {
    isRequested = true
    await loop.run()
  }

  const status = useLiveStatus(loop.waiting, () => ({
    week: shown.week,
    codes: team.value?.code ? [team.value.code] : [],
    mayFollow: seesLiveScores(team.value),
  }))

  return { shown, current, trouble, isLive, refresh, liveStatus: status }
}
