import { sameId } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Purchase } from '@/components/payment/types'
import { useTeam } from '@/components/team/useTeam'
import { canApply } from '@/components/upgrade/offerFor'
import { useUpgradeOffer } from '@/components/upgrade/useUpgradeOffer'

/**
 * Offers upgrades and Benchsafe for this team. Also offers to use a paid purchase that the game hasn't recorded yet.
 */
export function useLineupUpgrades(isInView: () => boolean) {
  const frame = useTeam()
  const upgrades = useUpgradeOffer(frame, { speaksOfBenchsafe: true, no: 'Not Now' })

  /**
   * Asks the member whether to use a paid, unrecorded purchase for this team. `force` asks even if they were asked
   * before.
   */
  async function checkPurchases(force = false): Promise<void> {
    const payment = usePaymentService()
    // The app may be recording a purchase for this team right now. Don't ask about that one.
    await payment.getStore()?.rest()
    const { online, paused } = useSettingsService()
    const team = frame.team.value
    if (!isInView() || !payment.isInitialized() || !online || paused || upgrades.offer.value) return
    if (!team?.code || !frame.isSelected() || !useGameService().isUpgrade()) return
    const found = payment
      .getPending()
      .find((one) => canApply(one, team) && !isForOther(one) && payment.canPrompt(one, team, force))
    if (!found) return
    useOrderBook().markOffered(found)
    upgrades.offerPurchase(found)
  }

  /** True if the member has bought this for another team, which can still use it. */
  function isForOther(purchase: Purchase): boolean {
    const { team: id } = purchase
    const buyer = id !== undefined && !sameId(id, frame.teamId) && useLoginService().getTeam(id)
    return !!buyer && canApply(purchase, buyer)
  }

  return { ...upgrades, checkPurchases }
}
