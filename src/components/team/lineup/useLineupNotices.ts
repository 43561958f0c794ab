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
import { isOver } from '@/components/player/salaryCap'
import { isAtRest, type ScheduleEvent } from '@/components/player/scheduleEvent'
import type { TradeTeam } from '@/components/team/trade/TradeService'
import { useTeam } from '@/components/team/useTeam'
import { calendarNotice, type Notice } from './calendarNotices'
import { firstInjured, injuryText } from './injuries'
import { useTickingNotice } from './useTickingNotice'

const log = logger('RosterCtrl')

interface Screen {
  isInView(): boolean
  lineup(): TradeTeam | undefined
  /** Just saved: the confirmation is all that there is to say. */
  isConfirmation: boolean
  tournaments: Ref<ScheduleEvent[]>
}

/** What the screen has to say, by weight. What others say on it weighs as much as an announcement. */
const [NOTHING, CALENDAR, BENCHSAFE, INJURY, ANNOUNCEMENT, CAP] = [0, 1, 2, 3, 4, 5]

/**
 * All that the lineup's screen says by itself: one thing at a time, and nothing in the place of something weightier.
 */
export function useLineupNotices({ isInView, lineup, isConfirmation, tournaments }: Screen) {
  const settings = useSettingsService()
  const dates = useDateService()
  const game = useGameService()
  const announcements = useAnnouncementService()
  const { team, teamId, hasBSF } = useTeam()
  const showTicking = useTickingNotice()

  let standing = NOTHING
  let speaking = ANNOUNCEMENT
  /** The next notice keeps its distance from the last one. */
  let lastShown = -Infinity

  listen('flash:message', (messages) => (standing = messages.length ? speaking : NOTHING))
  listen('flash:cleanup', () => (standing = NOTHING))

  /** True when it was said, or something weightier stands there. */
  function say(weight: number, tell: () => boolean | void): boolean {
    if (weight < standing) return true
    if (!isInView()) return false
    speaking = weight
    const isSaid = tell() !== false
    speaking = ANNOUNCEMENT
    // It is about this team.
    if (isSaid) useFlashService().stay()
    return isSaid
  }

  /** After a look at the calendar, and when a lineup has just been loaded. */
  async function speak(loaded?: TradeTeam): Promise<void> {
    if (isConfirmation) return
    const isSaid = loaded && (tellCap(loaded) || tellNews(loaded) || (await tellGolfers(loaded)))
    if (!isSaid && isInView()) tellCalendar()
  }

  function tellCap({ razevivez, salarytotal }: TradeTeam): boolean {
    const cap = amount(razevivez)
    if (!cap || !isOver(amount(salarytotal), cap)) return false
    return say(CAP, () => $flash.error(`Over the $${cap.toFixed(0)} salary cap ($${salarytotal}).`))
  }

  const tellNews = ({ announcement }: TradeTeam) =>
    !!announcement && say(ANNOUNCEMENT, () => announcements.show(announcement))

  // ------------------------------------------------------------- injured golfers

  async function tellGolfers(loaded: TradeTeam): Promise<boolean> {
    const injured = game.isTrading() && isActive(loaded) && firstInjured(loaded.roster, isSettled)
    if (injured) return standing > INJURY || tellInjury(injured, loaded)
    return needsBenchsafe(loaded) && say(BENCHSAFE, offerBenchsafe)
  }

  /** Reported lately, or already on the course: it is too late to replace him. */
  function isSettled({ name }: Player): boolean {
    const start = game.isFlexTrading() ? tournaments.value[0]?.start : undefined
    return (!!start && dates.diff(start) <= 0) || announcements.hasShown(name) > 0
  }

  async function tellInjury({ id, name }: Player, { protected: isProtected }: TradeTeam): Promise<boolean> {
    try {
      const { player } = await usePlayerService().findById(id)
      // Counted in any case, so that the next load tells of the next golfer.
      announcements.nowShown(name)
      const text = injuryText(player)
      if (!text) return false
      return say(INJURY, () => {
        lastShown = Date.now()
        $flash.error(text, isProtected ? shieldCheckmark : undefined)
      })
    } catch (reason) {
      log.info(`No word of the injury of golfer ${id}:`, reason)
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

  // ------------------------------------------------------------- what the calendar calls for

  function tellCalendar(): void {
    const { battery, hasLive, online, supportPhoneLabel } = settings
    const notice = calendarNotice({
      game: game.getDetails(),
      team: { code: team.value?.code, salarytotal: lineup()?.salarytotal },
      isTrading: game.isTrading(),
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
    else if (notice) say(CALENDAR, () => tellNotice(notice))
  }

  function tellNotice({ text, level, date }: Notice): void {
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
      if (!isPlayed || isOld || !isInView() || standing > CALENDAR) return
      announcements.nowShown(text)
      lastShown = Date.now()
      // It comes when the golfers have been there for a while: nothing moves for it.
      useToastService().notify(text)
    } catch (reason) {
      log.debug('Nothing live:', reason)
    }
  }

  function offerUpdate(): void {
    const updates = useUpdateService()
    if (!updates.isCompatible()) updates.showPrompt()
  }

  return { speak }
}
