import { reactive, ref } from 'vue'
import { MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLiveLoop } from '@/app/useLiveLoop'
import { useGameService } from '@/components/game/GameService'
import { usePlayerScheduleService } from '@/components/player/PlayerScheduleService'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import { stepUpdate } from '@/components/splash/visitorServices'
import { useTeamService } from '@/components/team/TeamService'
import type { TradeTeam } from '@/components/team/trade/TradeService'
import { useTeam } from '@/components/team/useTeam'
import { checkInterval, nextCheck } from './calendarNotices'
import { useLineupNotices } from './useLineupNotices'

const log = logger('RosterCtrl')

interface Screen {
  isInView(): boolean
  lineup(): TradeTeam | undefined
  /** Just saved: the confirmation is all that there is to say. */
  isConfirmation: boolean
  /** Ends when the lineup has come, or can't be had. */
  loadRoster(): Promise<void>
  loadNews(force: boolean): Promise<void>
  /** The team has gone, or isn't set up. */
  leave(): void
}

/** Keeps the lineup in step with the game's calendar, and says what there is to say. */
export function useRosterCheck(screen: Screen) {
  const settings = useSettingsService()
  const dates = useDateService()
  const game = useGameService()
  const { team } = useTeam()

  const readCalendar = () => ({
    /** The period for which lineups may be changed now. */
    isTrading: game.isTrading(),
    /** The playoff round for which they are changed. */
    playoffs: game.isPlayoffs(),
  })
  const calendar = reactive(readCalendar())
  const tournaments = ref<ScheduleEvent[]>([])
  let schedule: unknown
  let lastChecked = -Infinity
  const { speak } = useLineupNotices({ ...screen, tournaments })

  const loop = useLiveLoop({ pass, wait: (next) => next })
  listen('event:game', () => void loop.run())

  function pass(entered: boolean): number | undefined {
    if (!team.value?.code && !screen.isConfirmation) {
      screen.leave()
      return undefined
    }
    stepUpdate()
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
    const loads = entered || !screen.lineup() || isStale || isDue
    // What the phone has kept is brought up to date as soon as there is a connection again.
    if (loads) lastChecked = settings.online ? Date.now() : -Infinity
    if (loads) void load()
    else void speak()
    void loadTournaments()
    // The golfers have just changed, and with them the news.
    void screen.loadNews(entered && screen.isConfirmation)
    return interval && nextCheck(interval.every, interval.fromLast && !loads ? sinceLast : 0)
  }

  /** What takes long to come doesn't keep the calendar waiting, unless it matters whether there are golfers. */
  async function load(): Promise<void> {
    const isKnown = !!screen.lineup() || !!calendar.isTrading
    const patience = isKnown ? setTimeout(speak, 1000) : undefined
    await screen.loadRoster()
    clearTimeout(patience)
  }

  async function loadTournaments(): Promise<void> {
    const week = calendar.isTrading
    const service = usePlayerScheduleService()
    if (typeof week !== 'number') {
      schedule = undefined
      tournaments.value = []
    } else if (schedule !== week || service.hasExpired(week)) {
      try {
        tournaments.value = await service.findByWeek(week)
        schedule = week
      } catch (reason) {
        log.info('No tournaments:', reason)
      }
    }
  }

  return { calendar, speak }
}
