import { HOUR } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash, own } from '@/components/flash'
import { useFlashService, type FlashLevel } from '@/components/flash/FlashService'
import { useGameService } from '@/components/game/GameService'
import { isActive, lacksPremium } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import type { OwnText } from '@/components/markup/ownText'
import { accessNotice, phoneLink, wayToUpgrade } from '@/components/team/accessNotice'

type Coded = { code?: string } | undefined

/** What a screen with scores says about a team's access to them. Those who look the app over see no number. */
export function useScoreNotices() {
  const settings = useSettingsService()
  const isReviewer = () => useLoginService().isReviewer()
  const offer = () => ({
    isUpgrade: !!useGameService().isUpgrade(),
    supportPhone: settings.supportPhoneLabel,
  })
  let shownAt = -Infinity

  /** It is about this team. */
  function say(level: FlashLevel, text: string | OwnText): void {
    $flash(level, text)
    useFlashService().stay()
  }

  function tellDenied(): void {
    const phone = phoneLink(settings.supportPhoneLabel)
    say('error', isReviewer() ? 'Access denied.' : own`Access denied. Call ${phone} to upgrade.`)
  }

  /** The period is being scored, and the team sees an earlier one. */
  function tellLater(): void {
    if (!isReviewer()) say('info', own`Get access to live stats. ${wayToUpgrade(offer())}`)
  }

  /** The server refused what the team's code may not see. */
  function tellRefused(team: Coded): void {
    if (isReviewer() || (isActive(team) && !lacksPremium(team))) say('error', 'Access denied.')
    else say('info', own`Get access to premium services. ${wayToUpgrade(offer())}`)
  }

  /** While a period is scored, a team that doesn't follow it live hears of it every four hours. */
  function tellAccess(team: Coded, isScored: boolean): void {
    if (!isScored || !lacksPremium(team) || isReviewer() || Date.now() - shownAt < 4 * HOUR) return
    shownAt = Date.now()
    const { text, level } = accessNotice({ team, hasLive: settings.hasLive, ...offer() })
    say(level, text)
  }

  return { tellDenied, tellLater, tellRefused, tellAccess }
}
