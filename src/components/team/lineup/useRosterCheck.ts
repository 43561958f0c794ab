import { reactive, ref } from 'vue'
import { MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLiveLoop } from '@/app/useLiveLoop'
import { checkCalendar } from '@/components/game/checkCalendar'
import { useGameService } from '@/components/game/GameService'
import { usePlayerScheduleService } from '@/components/player/PlayerScheduleService'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import { continueUpdate } from '@/components/splash/visitorServices'
import { useTeamService } from '@/components/team/TeamService'
import type { TradeTeam } from '@/components/team/trade/TradeService'
import { useTeam } from '@/components/team/useTeam'
import { checkInterval, nextCheck } from './calendarNotices'
import { useLineupNotices } from './useLineupNotices'

const log = logger('RosterCtrl')

interface Screen {
  isInView(): boolean
  lineup(): TradeTeam | undefined
  /** True if this screen confirms that a lineup was saved. It then shows no other notices. */
  isConfirmation: boolean
  /** Resolves also when loading fails. */
  loadRoster(): Promise<void>
  loadNews(force: boolean): Promise<void>
  /** Called when the team was deleted or isn't set up yet. */
  leave(): void
}

/** Reloads the lineup when the game's calendar changes, and shows the screen's notices. */
export function useRosterCheck(screen: Screen) {
  const settings = useSettingsService()
  const dates = useDateService()
  const game = useGameService()
  const { team } = useTeam()

  const readCalendar = () => ({
    /** The week whose lineup the member can change now. */
    isTrading: game.isTrading(),
    /** The playoff round whose lineup the member can change now. */
    playoffs: game.isPlayoffs(),
  })
  const calendar = reactive(readCalendar())
  const tournaments = ref<ScheduleEvent[]>([])
  /** The week for which `tournaments` was loaded. */
  let tournamentWeek: unknown
  let lastChecked = -Infinity
  const { showNotices } = useLineupNotices({ ...screen, tournaments })

  const loop = useLiveLoop({ pass, wait: (next) => next })
  listen('event:game', () => void loop.run())

  function pass(entered: boolean): number | undefined {
    if (!team.value?.code && !screen.isConfirmation) {
      screen.leave()
      return undefined
    }
    continueUpdate()
    if (entered) void checkCalendar(screen.isInView)
    Object.assign(calendar, readCalendar())
    const { trading, next, scoring, upcoming } = game.getDetails()
    const interval = checkInterval({
      distance: dates.next([trading, next, scoring, upcoming]),
      isTrading: calendar.isTrading,
      isFlexTrading: !!game.isFlexTrading(),
      isScoring: game.isScoring(),
      isProtected: !!team.value?.protected,
    })
    const sinceLast = Date.now() - lastChecked
    const isStale = settings.online && sinceLast >= 5 * MINUTE && useTeamService().hasExpired()
    const isDue = !!interval && sinceLast >= interval.every - 1000
    const mustLoad = entered || !screen.lineup() || isStale || isDue
    // Without a connection only the cached lineup is shown. Forget this attempt, so that the next check loads the
    // lineup.
    if (mustLoad) lastChecked = settings.online ? Date.now() : -Infinity
    if (mustLoad) void load()
    else void showNotices()
    void loadTournaments()
    // After a save the lineup has new golfers, so load the news about them.
    void screen.loadNews(entered && screen.isConfirmation)
    return interval && nextCheck(interval.every, interval.fromLast && !mustLoad ? sinceLast : 0)
  }

  /**
   * Loads the lineup. If that takes longer than a second, shows the notices about the calendar meanwhile, unless they
   * depend on the lineup.
   */
  async function load(): Promise<void> {
    const isIndependent = !!screen.lineup() || !!calendar.isTrading
    const timer = isIndependent ? setTimeout(showNotices, 1000) : undefined
    await screen.loadRoster()
    clearTimeout(timer)
  }

  async function loadTournaments(): Promise<void> {
    const week = calendar.isTrading
    const service = usePlayerScheduleService()
    if (typeof week !== 'number') {
      tournamentWeek = undefined
      tournaments.value = []
    } else if (tournamentWeek !== week || service.hasExpired(week)) {
      try {
        tournaments.value = await service.findByWeek(week)
        tournamentWeek = week
      } catch (reason) {
        log.info('No tournaments:', reason)
      }
    }
  }

  return { calendar, showNotices }
}
