import { computed } from 'vue'
import { useMember } from '@/components/member/useMember'
import { useUpgradeOffer } from '@/components/upgrade/upgradeOffer'
import { useTeam } from './useTeam'

/** Upgrades and Benchsafe for the team shown, and purchases that wait for it. */
export function useLineupUpgrades() {
  const { config } = useMember()
  const { offer, promptForUpgrade, answer } = useUpgradeOffer(useTeam(), true)
  /** Those who look the app over for a store see only what that store sells. */
  const isOffered = computed(
    () => !!config.isUpgrade && (!config.isReviewer || config.usePayment === config.platform),
  )

  /** Offers to apply what was paid at a store and not recorded; `force`: also when that was asked before. */
  function checkPurchases(_force = false): void {}

  return { isOffered, offer, promptForUpgrade, answerOffer: answer, checkPurchases }
}
