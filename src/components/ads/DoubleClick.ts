import { defineStore } from 'pinia'
import { shallowReactive } from 'vue'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { createPageTags } from './createPageTags'
import { createUrlTags } from './createUrlTags'
import { DoubleClickProvider } from './DoubleClickProvider'
import type { Banner } from './parseBanner'

/** Shows banners in the slots that were defined at start-up. */
export const useDoubleClick = defineStore('DoubleClick', () => {
  const settings = useSettingsService()
  const { slots, simplifiedURLTags, refreshInterval } = DoubleClickProvider
  /** The banner in each slot, by the slot's id. `true` if the ad vendor's script has drawn it. */
  const shown = shallowReactive(new Map<string, Banner | true>())

  const place = (id: string, banner?: Banner | boolean) =>
    void (banner ? shown.set(id, banner) : shown.delete(id))
  const delivery = simplifiedURLTags ? createUrlTags(place) : createPageTags(place)
  const asked = new Set<string>()
  if (refreshInterval) {
    setInterval(() => void (settings.paused || refreshAds(...asked)), refreshInterval * 1000)
  }

  function slotOf(id: string) {
    const slot = slots.get(id)
    if (slot) return slot
    throw new Error(`Slot ${id} has not been defined. Define it using DoubleClickProvider.defineSlot().`)
  }

  async function runAd(id: string): Promise<void> {
    await delivery.show(slotOf(id))
    asked.add(id)
  }
  const refreshAds = async (...ids: string[]) => delivery.refresh(ids.map(slotOf))

  /** Tells the ad server that the banner is on the screen. It counts each banner once. */
  function countView(banner: Banner): void {
    if (banner.pixel) new Image().src = banner.pixel
    delete banner.pixel
  }

  /** Opens the ad in the system's browser, never in a window of the app. */
  function clickAd({ link }: Banner): void {
    if (link) bridge().systemBrowser?.openOutside(link)
  }

  /** Empties a slot that the member wants to hide. It stays empty until its next refresh. */
  function removeAd(id: string): void {
    place(id)
    if (!refreshInterval && settings.debug) setTimeout(() => void runAd(id), 1000)
  }

  return { shown, slotOf, runAd, refreshAds, countView, clickAd, removeAd }
})
