import { computed } from 'vue'
import { useMember } from '@/components/member/useMember'

/** Nothing speaks of upgrades before they can be bought in the app. */
const CAN_BUY = false

/** Upgrades and Benchsafe for the team shown, and purchases that wait for it. */
export function useLineupUpgrades() {
  const { config } = useMember()
  const isUpgrade = computed(() => CAN_BUY && !!config.isUpgrade)
  /** Those who look the app over for a store see only what that store sells. */
  const isOffered = computed(
    () => isUpgrade.value && (!config.isReviewer || config.usePayment === config.platform),
  )

  function promptForUpgrade(): void {}

  /** Offers to apply what was paid at a store and not recorded; `force`: also when that was asked before. */
  function checkPurchases(_force = false): void {}

  return { isUpgrade, isOffered, promptForUpgrade, checkPurchases }
}
