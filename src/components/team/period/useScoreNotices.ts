import { HOUR } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash, own } from '@/components/flash'
import { useFlashService, type FlashLevel } from '@/components/flash/FlashService'
import { useGameService } from '@/components/game/GameService'
import { isActive, lacksPremium } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import type { OwnText } from '@/components/markup/ownText'
import { useRegistrationService } from '@/components/reg/RegistrationService'
import { accessNotice, phoneLink, wayToUpgrade } from '@/components/team/accessNotice'

type Coded = { code?: string } | undefined

/** Notices about a team's access to scores. */
export function useScoreNotices() {
  const settings = useSettingsService()
  /** True for people who review the app for an app store, and where upgrades can't be sold. They see no offer. */
  const hidesOffers = () => useLoginService().isReviewer() || useRegistrationService().isMemberBlocked()
  const offer = () => ({
    isUpgrade: !!useGameService().isUpgrade(),
    supportPhone: settings.supportPhoneLabel,
  })
  let remindedAt = -Infinity

  /** Shows a notice that disappears when the member leaves this screen. */
  function show(level: FlashLevel, text: string | OwnText): void {
    $flash(level, text)
    useFlashService().showOnlyHere()
  }

  /** Tells the member that their team has no access to any scores. */
  function showDenied(): void {
    const phone = phoneLink(settings.supportPhoneLabel)
    const isSold = offer().isUpgrade && !hidesOffers()
    show('error', isSold ? own`Access denied. Call ${phone} to upgrade.` : 'Access denied.')
  }

  /** Tells the member that their team sees these scores only after the period, and offers live scores. */
  function offerLive(): void {
    if (!hidesOffers()) show('info', own`Get access to live stats. ${wayToUpgrade(offer())}`)
  }

  /** Tells the member that the server has refused these scores, because their team has no access to them. */
  function showRefused(team: Coded): void {
    if (hidesOffers() || (isActive(team) && !lacksPremium(team))) show('error', 'Access denied.')
    else show('info', own`Get access to premium services. ${wayToUpgrade(offer())}`)
  }

  /** While a period is scored, reminds teams without live scores of the upgrade, at most every four hours. */
  function remindOfAccess(team: Coded, isScored: boolean): void {
    if (!isScored || !lacksPremium(team) || hidesOffers() || Date.now() - remindedAt < 4 * HOUR) return
    remindedAt = Date.now()
    const { text, level } = accessNotice({ team, hasLive: settings.hasLive, ...offer() })
    show(level, text)
  }

  return { showDenied, offerLive, showRefused, remindOfAccess }
}
