import { useTeam } from '@/components/team/useTeam'
import { useUpgradeOffer } from '@/components/upgrade/upgradeOffer'

/** Upgrades and Benchsafe for the team shown, and purchases that wait for it. */
export function useLineupUpgrades() {
  /** Offers to apply what was paid at a store and not recorded; `force`: also when that was asked before. */
  function checkPurchases(_force = false): void {}

  return { ...useUpgradeOffer(useTeam(), true), checkPurchases }
}
