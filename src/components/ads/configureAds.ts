import { bridge } from '@/bridge'
import { DoubleClickProvider } from './DoubleClickProvider'

const account = import.meta.env.VITE_AD_ACCOUNT || ''

/** The width counts as it is now: turning the device later changes no slot. */
export function configureAds(width = window.innerWidth): void {
  const id = (number: number) => `zev-ezi-vo-1400000000000-${number}`
  DoubleClickProvider.defineSlot(`/${account}/QOR-Content-App`, [300, 250], id(0))
  for (const number of [1, 2, 3]) {
    if (width >= 1024) {
      DoubleClickProvider.defineSlot(`/${account}/QOR-Footer-Tablet`, [728, 90], id(number))
    } else DoubleClickProvider.defineSlot(`/${account}/QOR-Footer-App`, [320, 50], id(number))
  }
  DoubleClickProvider.useSimplifiedURLTags(bridge().platform.native)
    .setPageTargeting('region', 'qor')
    .setPageTargeting('sport', 'golf')
    .setPageTargeting('game', 'razevivez')
    .setPageTargeting('league', 'vurazov')
    .setPageTargeting('secure', 'app')
}
