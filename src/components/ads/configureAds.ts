import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { DoubleClickProvider, type Size } from './DoubleClickProvider'

const account = import.meta.env.VITE_AD_ACCOUNT || ''

export const slotId = (number: number) => `zev-ezi-vo-1400000000000-${number}`

/** Defines the slots for the current width of the window. They don't change when the device is turned. */
export function configureAds(width = window.innerWidth): void {
  const [footer, size]: [string, Size] =
    width >= 1024 ? ['QOR-Footer-Tablet', [728, 90]] : ['QOR-Footer-App', [320, 50]]
  DoubleClickProvider.defineSlot(`/${account}/QOR-Content-App`, [300, 250], slotId(0))
  for (const number of [1, 2, 3])
    DoubleClickProvider.defineSlot(`/${account}/${footer}`, size, slotId(number))
  DoubleClickProvider.useSimplifiedURLTags(bridge().platform.native)
    .setPageTargeting('region', 'qor')
    .setPageTargeting('sport', 'golf')
    .setPageTargeting('game', 'razevivez')
    .setPageTargeting('league', 'vurazov')
    .setPageTargeting('secure', 'app')
}

/** False if the build has no ad server. */
export function hasAds(): boolean {
  const { ngDfpAlt, ngDfpUrl } = useSettingsService()
  const { enabled, simplifiedURLTags } = DoubleClickProvider
  return enabled && Boolean(simplifiedURLTags ? ngDfpAlt : ngDfpUrl)
}
