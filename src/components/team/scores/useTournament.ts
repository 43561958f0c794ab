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
import { hasEnded } from '@/components/player/scheduleEvent'
import { hasBegun } from '@/components/player/useWeek'
import { useLoadedReport, type ShownReport } from '@/components/team/period/useLoadedReport'
import type { Trouble } from '@/components/team/period/usePeriodReport'
import { useScoreNotices } from '@/components/team/period/useScoreNotices'
import { useTeam } from '@/components/team/useTeam'
import { findTournament, type FoundTournament } from './findTournament'
import { followTournament, tournamentWait, type Tournament } from './tournamentFeed'

const log = logger('BoxscoreEventCtrl')

/** A tournament on a screen: loaded once, live from then on. Without a week it is in the one being scored. */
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
  /** Somebody plays, and the points follow. */
  const isLive = ref(false)
  const current = ref(game.getCurrent())
  const report = useLoadedReport<FoundTournament>({
    shown,
    findReport: (query) => findTournament(id, query),
    showReport,
    clear: () => void Object.assign(shown, { event: undefined, teams: [], golfers: [] }),
  })
  /** The member wants it now. */
  let wish = false
  const loop = usePeriodLoop({
    pass,
    wait,
    allowed: () => !!team.value?.code,
    onBatteryCritical: showBatteryNotice,
  })

  // ------------------------------------------------------------- one look after the other

  const canFollow = () =>
    settings.hasLive &&
    !!game.isScoring(shown.week) &&
    seesLiveScores(team.value) &&
    !!shown.event &&
    !hasEnded(shown.event.status)

  /** The phone slept while it was played to its end: no live feed tells that any more. */
  const lacksOutcome = () => {
    const { status } = shown.event ?? {}
    return hasBegun(status) && !hasEnded(status) && !game.isScoring(shown.week)
  }

  async function pass(entered: boolean, goesOn: () => boolean): Promise<void> {
    const force = wish
    wish = false
    if (!seesLiveScores(team.value)) return refuse(entered || force || shown.isKnown)
    const isNewPeriod = entered && current.value !== game.getCurrent()
    current.value = game.getCurrent()
    if (force || isNewPeriod || !shown.isKnown || lacksOutcome()) await load(force, lacksOutcome())
    else if (canFollow()) await look(goesOn)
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

  async function look(goesOn: () => boolean): Promise<void> {
    try {
      let feed = await findByEventId(id, shown.week)
      // Kept from before the tournament was loaded: it would set that back.
      if (!feed.isOld && feed.arrived < report.arrivedAt())
        feed = await findByEventId(id, shown.week, false, true)
      if (feed.isOld) throw new Error('Not connected.')
      if (goesOn()) markChanged(follow(feed))
    } catch (reason) {
      rest(reason)
    }
  }

  /** That there is nothing to follow is an answer. Anything else is tried again soon. */
  function rest(reason: unknown): void {
    isLive.value = false
    if (!says(String(reason), ['no live stats', 'no longer available'])) throw reason
  }

  function follow(feed: LiveTournament) {
    isLive.value = isUnderWay(feed.event?.status)
    return followTournament(shown, feed)
  }

  // ------------------------------------------------------------- loading

  /** Why the tournament came without its live feed. */
  let silence: unknown

  async function load(isWish: boolean, isOutdated: boolean): Promise<void> {
    silence = undefined
    try {
      await report.load({ week: shown.week, force: isWish || isOutdated })
      trouble.value = undefined
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('No tournament:', reason)
      const isDenied = says(String(reason), ['access denied'])
      if (shown.isKnown && isWish) $flash.error(reason)
      trouble.value = isDenied ? 'access' : settings.online ? 'failure' : 'connection'
      if (!isDenied) throw reason
    }
    if (silence) rest(silence)
  }

  function showReport({ week, event, teams, golfers, feed, ...found }: FoundTournament): void {
    silence = feed?.isOld ? new Error('Not connected.') : found.silence
    Object.assign(shown, { week, playoffs: roundOf(week), event, teams, golfers })
    isLive.value = false
    if (feed && !feed.isOld) follow(feed)
  }

  function refuse(isNews: boolean): void {
    report.drop()
    trouble.value = 'access'
    if (!isNews) return
    if (isActive(team.value)) notices.offerLive()
    else notices.showDenied()
  }

  // ------------------------------------------------------------- what happens around

  function showBatteryNotice(): void {
    if (canFollow()) $flash.info('Battery low. Pull down to refresh.')
  }
  listen('battery:ok', () => $flash.clear())
  listen('app:offline', () => (isLive.value = false))

  async function refresh(): Promise<void> {
    wish = true
    await loop.run()
  }

  const status = useLiveStatus(loop.waiting, () => ({
    week: shown.week,
    codes: team.value?.code ? [team.value.code] : [],
    mayFollow: seesLiveScores(team.value),
  }))

  return { shown, current, trouble, isLive, refresh, liveStatus: status }
}
