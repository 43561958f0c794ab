import { reactive, ref } from 'vue'
import { listen } from '@/app/events'
import { useLiveLoop } from '@/app/liveLoop'
import { logger } from '@/app/logger'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useUpdateService } from '@/components/general/UpdateService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import { useLoginService } from '@/components/login/LoginService'
import { useAnnouncementService } from '@/components/member/AnnouncementService'
import { usePlayerScheduleService } from '@/components/player/PlayerScheduleService'
import { isAtRest, type ScheduleEvent } from '@/components/player/scheduleEvent'
import { MINUTE } from '@/components/settings/calendar'
import { useDateService } from '@/components/settings/DateService'
import { useSettingsService } from '@/components/settings/SettingsService'
import { timeToIcon } from '@/components/settings/timeToIcon'
import { stepUpdate } from '@/components/splash/visitorServices'
import { useTeamService } from '@/components/team/TeamService'
import type { TradeTeam } from '@/components/team/trade/TradeService'
import { useTeam } from '@/components/team/useTeam'
import { calendarNotice, checkInterval, nextCheck, type Notice } from './calendarNotices'
import { useTickingNotice } from './tickingNotice'

const log = logger('RosterCtrl')

interface Screen {
  isInView(): boolean
  lineup(): TradeTeam | undefined
  /** Just saved: the confirmation is all that there is to say. */
  isConfirmation: boolean
  /** True when the lineup itself gave something to say. */
  loadRoster(): Promise<boolean>
  loadNews(force: boolean): Promise<void>
  /** The team has gone, or isn't set up. */
  leave(): void
}

/** Keeps the lineup in step with the game's calendar, and says what the calendar calls for. */
export function useRosterCheck(screen: Screen) {
  const settings = useSettingsService()
  const dates = useDateService()
  const game = useGameService()
  const { team, teamId } = useTeam()

  const readCalendar = () => ({
    /** The period for which lineups may be changed now. */
    isTrading: game.isTrading(),
    period: game.getCurrent(),
    /** The playoff round for which they are changed. */
    playoffs: game.isPlayoffs(),
  })
  const calendar = reactive(readCalendar())
  const tournaments = ref<ScheduleEvent[]>([])
  let schedule: unknown
  let lastChecked = -Infinity
  let lastShown = -Infinity

  const showTicking = useTickingNotice()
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
    void speak(loads ? screen.loadRoster() : Promise.resolve(false))
    void loadTournaments()
    // The golfers have just changed, and with them the news.
    void screen.loadNews(entered && screen.isConfirmation)
    return interval && nextCheck(interval.every, interval.fromLast && !loads ? sinceLast : 0)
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

  // ------------------------------------------------------------- notices

  /**
   * One notice at a time, and the lineup's own first. Where it takes long to come, the calendar doesn't wait for
   * it, unless it matters whether there are golfers.
   */
  async function speak(loading: Promise<boolean>): Promise<void> {
    const patience = new Promise<boolean>((end) => setTimeout(end, 1000, false))
    const isKnown = !!screen.lineup() || !!calendar.isTrading
    const isSaid = await (isKnown ? Promise.race([loading, patience]) : loading)
    if (!isSaid && screen.isInView()) notify()
  }

  function notify(): void {
    if (screen.isConfirmation) return
    const { battery, hasLive, online, supportPhoneLabel } = settings
    const notice = calendarNotice({
      game: game.getDetails(),
      team: { code: team.value?.code, salarytotal: screen.lineup()?.salarytotal },
      isTrading: calendar.isTrading,
      isScoring: game.isScoring(),
      isUpgrade: !!game.isUpgrade(),
      isChangeTeam: game.isChangeTeam(),
      isReviewer: useLoginService().isReviewer(),
      hasLive,
      canAskLive: online && battery !== 'critical' && battery !== 'low',
      sinceLast: Date.now() - lastShown,
      until: dates.diff,
      supportPhone: supportPhoneLabel,
    })
    if (notice === 'live') void announceScoring()
    else if (notice === 'update') offerUpdate()
    else if (notice) say(notice)
  }

  function say({ text, level, date, insists }: Notice): void {
    if (!screen.isInView()) return
    shown()
    if (date) showTicking(String(text), date)
    else if (insists) $flash(level, text)
    else useAnnouncementService().show(text, { level, icon: timeToIcon() })
  }

  async function announceScoring(): Promise<void> {
    const week = calendar.period || undefined
    try {
      const { event, isOld } = await useLiveStatsService().findByTeamId(teamId, week)
      const isPlayed = event.some(({ team, status }) => team && status && !isAtRest(status))
      if (isPlayed && !isOld) say({ text: 'Scoring in progress.', level: 'info' })
    } catch (reason) {
      log.debug('Nothing live:', reason)
    }
  }

  function offerUpdate(): void {
    const updates = useUpdateService()
    if (!updates.isCompatible()) updates.showPrompt()
  }

  /** The next notice keeps its distance from this one. */
  const shown = () => void (lastShown = Date.now())

  return { calendar, tournaments, shown }
}
