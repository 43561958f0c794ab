import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { useTeam } from '@/components/team/useTeam'
import { canApply } from '@/components/upgrade/offerFor'
import { useUpgradeOffer } from '@/components/upgrade/useUpgradeOffer'

/**
 * Offers upgrades and Benchsafe for this team. Also offers to use a paid purchase that the game hasn't recorded yet.
 */
export function useLineupUpgrades() {
  const frame = useTeam()
  const upgrades = useUpgradeOffer(frame, true)

  /**
   * Asks the member whether to use a paid, unrecorded purchase for this team. `force` asks even if they were asked
   * before.
   */
  function checkPurchases(force = false): void {
    const { online, paused } = useSettingsService()
    const payment = usePaymentService()
    const team = frame.team.value
    if (!payment.isInitialized() || !online || paused || upgrades.offer.value) return
    if (!team?.code || !frame.isSelected() || !useGameService().isUpgrade()) return
    const found = payment
      .getPending()
      .find((one) => canApply(one, team) && payment.canPrompt(one, team, force))
    if (found) upgrades.offerPurchase(found)
  }

  return { ...upgrades, checkPurchases }
}
