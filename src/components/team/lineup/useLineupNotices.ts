import { shieldCheckmark } from 'ionicons/icons'
import type { Ref } from 'vue'
import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { amount } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash, own } from '@/components/flash'
import { useAnnouncementService } from '@/components/flash/AnnouncementService'
import { useFlashService } from '@/components/flash/FlashService'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import { isActive, seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useToastService } from '@/components/notify/ToastService'
import { useUpdateService } from '@/components/notify/UpdateService'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'
import { capProblem } from '@/components/player/salaryCap'
import { isAtRest, type ScheduleEvent } from '@/components/player/scheduleEvent'
import { useRegistrationService } from '@/components/reg/RegistrationService'
import type { TradeTeam } from '@/components/team/trade/TradeService'
import { useTeam } from '@/components/team/useTeam'
import { calendarNotice, type Notice } from './calendarNotices'
import { firstInjured, injuryText } from './injuries'
import { useTickingNotice } from './useTickingNotice'

const log = logger('RosterCtrl')

interface Screen {
  isInView(): boolean
  lineup(): TradeTeam | undefined
  /** True if this screen confirms that a lineup was saved. It then shows no other notices. */
  isConfirmation: boolean
  tournaments: Ref<ScheduleEvent[]>
}

/**
 * Priorities of the notices; the highest number wins. Notices from other parts of the app, such as error messages,
 * count as announcements.
 */
const [NONE, CALENDAR, BENCHSAFE, INJURY, ANNOUNCEMENT, CAP] = [0, 1, 2, 3, 4, 5]

/** Chooses the notices on the lineup screen. It shows one at a time, and never replaces a more important one. */
export function useLineupNotices({ isInView, lineup, isConfirmation, tournaments }: Screen) {
  const settings = useSettingsService()
  const dates = useDateService()
  const game = useGameService()
  const announcements = useAnnouncementService()
  const { team, teamId, hasBSF } = useTeam()
  const showTicking = useTickingNotice()

  /** Priority of the notice that is on the screen now. */
  let current = NONE
  /** Priority of the notice that `$flash` is about to show. */
  let next = ANNOUNCEMENT
  /** When the last notice was shown. Some notices must wait a while after it. */
  let lastShown = -Infinity

  listen('flash:message', (messages) => (current = messages.length ? next : NONE))
  listen('flash:cleanup', () => (current = NONE))

  /**
   * Calls `display` unless a more important notice is on the screen. Returns false if no notice is shown, so that the
   * next one can be tried.
   */
  function show(priority: number, display: () => boolean | void): boolean {
    if (priority < current) return true
    if (!isInView()) return false
    next = priority
    const isShown = display() !== false
    next = ANNOUNCEMENT
    // The notice is about this team, so it disappears when the member leaves the screen.
    if (isShown) useFlashService().showOnlyHere()
    return isShown
  }

  /** Shows the most important notice. Pass `loaded` only when the lineup has just been loaded. */
  async function showNotices(loaded?: TradeTeam): Promise<void> {
    if (isConfirmation) return
    const isShown =
      loaded && (showCap(loaded) || showAnnouncement(loaded) || (await showGolferNotice(loaded)))
    if (!isShown && isInView()) showCalendarNotice()
  }

  function showCap({ razevivez, salarytotal }: TradeTeam): boolean {
    const problem = capProblem(amount(salarytotal), amount(razevivez))
    return !!problem && show(CAP, () => $flash.error(problem))
  }

  const showAnnouncement = ({ announcement }: TradeTeam) =>
    !!announcement && show(ANNOUNCEMENT, () => announcements.show(announcement))

  // ------------------------------------------------------------- injured golfers

  async function showGolferNotice(loaded: TradeTeam): Promise<boolean> {
    const injured = game.isTrading() && isActive(loaded) && firstInjured(loaded.roster, needsNoNotice)
    if (injured) return current > INJURY || showInjury(injured, loaded)
    return needsBenchsafe(loaded) && show(BENCHSAFE, offerBenchsafe)
  }

  /**
   * True if the member has lately seen a notice about this injury, or if the golfer can't be replaced any more
   * because play has begun.
   */
  function needsNoNotice({ name }: Player): boolean {
    const start = game.isFlexTrading() ? tournaments.value[0]?.start : undefined
    return (!!start && dates.diff(start) <= 0) || announcements.hasShown(name) > 0
  }

  async function showInjury({ id, name }: Player, { protected: isProtected }: TradeTeam): Promise<boolean> {
    try {
      const { player } = await usePlayerService().findById(id)
      // Remember the golfer even without a text about the injury. Otherwise each check would pick this golfer again
      // and never reach the next injured one.
      announcements.nowShown(name)
      const text = injuryText(player)
      if (!text) return false
      return show(INJURY, () => {
        lastShown = Date.now()
        $flash.error(text, isProtected ? shieldCheckmark : undefined)
      })
    } catch (reason) {
      log.info(`Injury of golfer ${id} not loaded:`, reason)
      return false
    }
  }

  function needsBenchsafe(loaded: TradeTeam): boolean {
    const end = game.getDetails().trading?.END_DATE
    return (
      seesLiveScores(loaded) &&
      !loaded.protected &&
      !!hasBSF() &&
      !!game.isUpgrade() &&
      !!firstInjured(loaded.roster) &&
      !useLoginService().isReviewer() &&
      !!end &&
      (settings.debug || !!game.isScoring() || Math.abs(dates.diff(end)) <= 8 * HOUR)
    )
  }

  function offerBenchsafe(): boolean {
    lastShown = Date.now()
    const text = own`Protect your lineup with <a data-run="promptForUpgrade">Benchsafe</a>℠`
    return announcements.show(text, { level: 'info', icon: shieldCheckmark })
  }

  // ------------------------------------------------------------- notices about the calendar

  function showCalendarNotice(): void {
    const { battery, hasLive, online, supportPhoneLabel } = settings
    const { next, upcoming } = game.getDetails()
    const isIdle = !game.isTrading() && !game.isScoring()
    const notice = calendarNotice({
      game: game.getDetails(),
      team: { code: team.value?.code, salarytotal: lineup()?.salarytotal },
      isTrading: game.isTrading(),
      isScoring: game.isScoring(),
      isUpgrade: !!game.isUpgrade(),
      isChangeTeam: game.isChangeTeam(),
      hidesOffers: useLoginService().isReviewer() || useRegistrationService().isMemberBlocked(),
      isOver: isIdle && (!game.getCurrent() || !dates.next([next, upcoming])),
      hasLive,
      canAskLive: online && battery !== 'critical' && battery !== 'low',
      sinceLast: Date.now() - lastShown,
      until: dates.diff,
      supportPhone: supportPhoneLabel,
    })
    if (notice === 'live') void announceScoring()
    else if (notice === 'update') offerUpdate()
    else if (notice) show(CALENDAR, () => display(notice))
  }

  function display({ text, level, date }: Notice): void {
    lastShown = Date.now()
    if (date) showTicking(String(text), date)
    else $flash(level, text)
  }

  async function announceScoring(): Promise<void> {
    const text = 'Scoring in progress.'
    if (announcements.hasShown(text)) return
    try {
      const { event, isOld } = await useLiveStatsService().findByTeamId(
        teamId,
        game.getCurrent() || undefined,
      )
      const isPlayed = event.some(({ team, status }) => team && status && !isAtRest(status))
      if (!isPlayed || isOld || !isInView() || current > CALENDAR) return
      announcements.nowShown(text)
      lastShown = Date.now()
      // Use a toast here. A notice at the top would push down the lineup, which the member is already using.
      useToastService().notify(text)
    } catch (reason) {
      log.debug('Live scores not loaded:', reason)
    }
  }

  function offerUpdate(): void {
    const updates = useUpdateService()
    if (!updates.isCompatible()) updates.showPrompt()
  }

  return { showNotices }
}
