import { DAY, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { markChanged } from '@/app/markChanged'
import { count, list, says } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useReportService } from '@/components/game/ReportService'
import { samePeriod } from '@/components/game/windows'
import { isBreak, isUnderWay } from '@/components/live/liveTournaments'
import { useLiveStatus } from '@/components/live/useLiveStatus'
import { endWithPeriod } from '@/components/live/useNextCheck'
import { usePeriodLoop } from '@/components/live/usePeriodLoop'
import { seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { usePlayerService, type LiveGolfer } from '@/components/player/PlayerService'
import { hasBegun, isAtRest } from '@/components/player/scheduleEvent'
import type { GolferChoice } from './golferChoice'
import { followGolfer, hasStarted } from './golferFeed'
import { golferWait } from './golferWait'
import type { useGolfer } from './useGolfer'

const log = logger('PlayerCtrl')

/** At least this many ms pass between two requests for a golfer's record. */
const RETRY = 5 * MINUTE

/** The result of one check for live points. */
interface Found {
  period: number
  isPlayed: boolean
  fits: boolean
}

interface Answer {
  period: number
  feed: LiveGolfer
}

/** Keeps a golfer's page up to date: reloads the record, and adds live points while the golfer plays. */
export function useGolferLive(golfer: ReturnType<typeof useGolfer>, choice?: GolferChoice) {
  const { shown, status } = golfer
  const settings = useSettingsService()
  const game = useGameService()
  const { diff } = useDateService()
  /** True if the member has asked for a refresh. The next check then ignores the cache. */
  let isForced = false
  /**
   * True until the first live feed after the golfer was loaded. Its changes aren't highlighted, because they may be
   * hours old.
   */
  let isFresh = true
  /**
   * True if the golfer's record has a tournament in play that the live feed no longer has. It may have been canceled:
   * only a new record tells.
   */
  let isOutdated = false

  const loop = usePeriodLoop<Found | undefined>({ pass, wait, keepsAwake: true })

  async function pass(entered: boolean, goesOn: () => boolean): Promise<Found | undefined> {
    const force = isForced
    isForced = false
    const isOld = isOutdated || golfer.hasExpired()
    const isDue = status.value !== 'ready' || (isOld && (entered || golfer.since() >= RETRY))
    if (force || isDue) {
      isFresh = true
      await golfer.load(force || isOutdated)
      isOutdated = false
    }
    if (status.value === 'failed') throw new Error('No golfer.')
    if (!goesOn()) return undefined
    if (!canFollow() || !shown.schedule.some((event) => hasStarted(event, diff))) {
      endPlay()
      return undefined
    }
    try {
      return await follow(force, goesOn)
    } catch (reason) {
      endPlay()
      if (!says(String(reason), ['live stats', 'no longer available'])) throw reason
      log.info('Nothing live:', reason)
      return undefined
    }
  }

  // ------------------------------------------------------------- points

  const canFollow = () =>
    status.value === 'ready' &&
    !choice?.isNewTeam &&
    settings.hasLive &&
    !!game.isScoring() &&
    seesLiveScores(useLoginService().getSelectedTeam())

  async function follow(force: boolean, goesOn: () => boolean): Promise<Found | undefined> {
    let { period, feed } = await findFeed(force)
    // A cached feed that is older than the golfer's record would bring back old points. Load a new one.
    if (!feed.isOld && feed.arrived < golfer.arrivedAt()) ({ period, feed } = await findFeed(true))
    if (!goesOn()) return undefined
    const end = list(game.getDetails().scoring).find(({ PERIOD }) => samePeriod(PERIOD, period))?.END_DATE
    const round = game.isInPlayoffs(period)
    const { changes, isTurned } = followGolfer(shown, feed, {
      period,
      playoffs: Number(round),
      isLastDay: !!end && diff(end) < DAY,
      until: diff,
    })
    if (!isFresh) markChanged(changes)
    isFresh = false
    if (feed.isOld) throw new Error('Not connected.')
    isOutdated = !feed.event.length && shown.schedule.some(({ status }) => isUnderWay(status))
    const isPlayed = isTurned || feed.event.some(({ status }) => !isBreak(status))
    return { period, isPlayed, fits: !!feed.player || feed.event.length > 0 }
  }

  /**
   * Two periods may be scored at the same time, but the golfer plays in only one. Try each until a feed has the
   * golfer's tournament.
   */
  async function findFeed(force: boolean): Promise<Answer> {
    const open = list(game.getDetails().scoring)
      .map(({ PERIOD }) => count(PERIOD))
      .filter((period) => game.isScoring(period))
    let newest: Answer | undefined
    for (const period of open.reverse()) {
      const feed = await usePlayerService().findByLiveStats(shown.player!, period, force)
      if (feed.event.length) return { period, feed }
      newest ??= { period, feed }
    }
    if (!newest) throw new Error('No live stats.')
    return newest
  }

  /** Keeps the points on the screen but no longer marks them as live. */
  function endPlay(): void {
    for (const period of shown.stats) if (period.isLive) period.isLive = false
  }
  listen('app:offline', endPlay)

  function wait(found: Found | undefined, batteryFactor: number): number | undefined {
    if (!canFollow()) return untilReload()
    const starts = shown.schedule
      .filter((event) => event.start && event.status !== 'bye' && !hasBegun(event.status))
      .map(({ start }) => diff(start))
    const isOn = shown.schedule.some((event) => hasStarted(event, diff) && !isAtRest(event.status))
    const next = golferWait({
      isPlayed: !!found?.isPlayed,
      isBreak: isOn,
      fits: !!found?.fits,
      start: starts.length ? Math.min(...starts) : undefined,
      batteryFactor,
    })
    const check = next && found ? endWithPeriod(next, found.period) : next
    return Math.min(check ?? Infinity, untilReload())
  }

  /** ms until the golfer's record must be loaded again. One second is added, so that it has surely expired by then. */
  function untilReload(): number {
    if (status.value !== 'ready') return Infinity
    if (isOutdated || golfer.hasExpired()) return Math.max(RETRY - golfer.since(), 0)
    return (useReportService().untilScoringChanges() ?? Infinity) + 1000
  }

  // ------------------------------------------------------------- refreshes from outside

  /** Loads everything again and ignores the cache. */
  async function refresh(): Promise<void> {
    isForced = true
    const done = loop.run()
    // On a hidden screen `run()` does nothing. Reset this, so that a later check doesn't ignore the cache.
    isForced = false
    await done
  }
  // The newly selected team may see live scores, or may not see them any more.
  listen('event:newteam', () => loop.run())

  const debugStatus = useLiveStatus(loop.waiting, () => {
    const team = useLoginService().getSelectedTeam()
    return {
      week: count(game.isScoring()),
      codes: team && team.code ? [team.code] : [],
      mayFollow: seesLiveScores(team),
    }
  })

  return { refresh, liveStatus: debugStatus }
}
