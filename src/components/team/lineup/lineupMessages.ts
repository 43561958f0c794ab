/*
 * Chooses at most one message after a lineup has loaded and shows it. `tell` goes from a broken
 * salary cap to an announcement, then to an injured golfer, and last to an offer of Benchsafe; the
 * first that applies ends the search. The injury and the offer also call the screen's `shown`, so
 * that its next notice waits. Names already reported are kept by the announcement service, which
 * lets later loads move on to other golfers.
 */
import { shieldCheckmark } from 'ionicons/icons'
import type { Ref } from 'vue'
import { logger } from '@/app/logger'
import { amount } from '@/app/readers'
import { $flash, own } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { seesLiveScores, isActive } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useAnnouncementService } from '@/components/member/AnnouncementService'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'
import { isOver } from '@/components/player/salaryCap'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import { HOUR } from '@/components/settings/calendar'
import { useDateService } from '@/components/settings/DateService'
import { useSettingsService } from '@/components/settings/SettingsService'
import type { TradeTeam } from '@/components/team/trade/TradeService'
import { useTeam } from '@/components/team/useTeam'
import { firstInjured, injuryText } from './injuries'

const log = logger('RosterCtrl')

interface Screen {
  isInView(): boolean
  /**
   * Read through the ref at each call, so the list may be filled after setup. Only the first
   * entry's start is used.
   */
  tournaments: Ref<ScheduleEvent[]>
  /** A notice was shown: the next one keeps its distance. */
  shown(): void
}

/** What is said once a lineup has been loaded: the most pressing thing, and only that. */
export function useLineupMessages({ isInView, tournaments, shown }: Screen) {
  const dates = useDateService()
  const game = useGameService()
  const announcements = useAnnouncementService()
  const { hasBSF } = useTeam()

  /** False when there is nothing to say. */
  async function tell(lineup: TradeTeam): Promise<boolean> {
    const { razevivez, salarytotal, announcement, roster } = lineup
    const [cap, total] = [amount(razevivez), amount(salarytotal)]
    // A cap that is missing or 0 skips this check; otherwise any total would be over it. The cap
    // is shown without decimals and the total as the lineup has it, such as $100 and $101.3.
    if (cap && isOver(total, cap)) {
      $flash.error(`Over the $${cap.toFixed(0)} salary cap ($${salarytotal}).`)
      return true
    }
    if (announcement) return announcements.show(announcement)
    const injured = game.isTrading() && isActive(lineup) && firstInjured(roster, isSettled)
    // Ends the search even if nothing is shown in the end. The offer below then waits for a later
    // load, when this golfer is skipped as reported.
    if (injured) return tellInjury(injured, lineup)
    return needsBenchsafe(lineup) && offerBenchsafe()
  }

  /** Reported lately, or already on the course: it is too late to replace him. */
  function isSettled({ name }: Player): boolean {
    // Outside flex trading the start is left undefined, so only an earlier report settles a
    // golfer.
    const start = game.isFlexTrading() ? tournaments.value[0]?.start : undefined
    return (!!start && dates.diff(start) <= 0) || announcements.hasShown(name) > 0
  }

  async function tellInjury({ id, name }: Player, { protected: isProtected }: TradeTeam): Promise<boolean> {
    try {
      const { player } = await usePlayerService().findById(id)
      // Counted in any case, so that the next load tells of the next golfer.
      announcements.nowShown(name)
      const text = injuryText(player)
      // The member may have left the screen during the request.
      if (!text || !isInView()) return false
      $flash.error(text, isProtected ? shieldCheckmark : undefined)
      shown()
      return true
    } catch (reason) {
      // If the request fails, the golfer hasn't been counted as shown, so the next load tries him
      // again.
      log.info(`No word of the injury of golfer ${id}:`, reason)
      return false
    }
  }

  // Unlike the search in `tell`, this one skips nobody, so a golfer who was already reported still
  // leads to the offer. Without scoring, the end of trading must be at most 8 hours away, before
  // or after now: 7 hours ago counts, 9 doesn't. Debug mode lifts only this limit on time.
  function needsBenchsafe(lineup: TradeTeam): boolean {
    const end = game.getDetails().trading?.END_DATE
    return (
      seesLiveScores(lineup) &&
      !lineup.protected &&
      !!hasBSF() &&
      !!game.isUpgrade() &&
      !!firstInjured(lineup.roster) &&
      !useLoginService().isReviewer() &&
      !!end &&
      (useSettingsService().debug || !!game.isScoring() || Math.abs(dates.diff(end)) <= 8 * HOUR)
    )
  }

  function offerBenchsafe(): boolean {
    shown()
    const text = own`Protect your lineup with <a data-run="promptForUpgrade">Benchsafe</a>℠`
    return announcements.show(text, { level: 'info', icon: shieldCheckmark })
  }

  return { tell }
}
