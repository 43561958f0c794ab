import { defineStore } from 'pinia'
import { useSettingsService } from '@/app/settings/SettingsService'

/** Height of the status bar on iPhones without a notch. */
const IOS_STATUS_BAR = 20

export const useLayoutService = defineStore('LayoutService', () => {
  /** Pixels to keep free at the top of the screen for the status bar or notch. */
  function getMarginTop(): number {
    const inset = getComputedStyle(document.documentElement).getPropertyValue('--ion-safe-area-top')
    const pixels = /^\s*(\d+)px\s*$/.exec(inset)?.[1]
    if (pixels !== undefined) return Number(pixels)
    return useSettingsService().source === 'iOS' ? IOS_STATUS_BAR : 0
  }

  return { getMarginTop }
})
