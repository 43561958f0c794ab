import { defineStore } from 'pinia'
import type { EventData, PageView, Sale } from './analyticsRecords'

/** Records how the app is used. Nothing here ever fails for the caller or keeps it waiting. */
export const useAnalyticsService = defineStore('AnalyticsService', () => {
  /** A page view, or just its address or the screen's name. */
  function trackView(_view: PageView | string): void {}
  function trackEvent(_name: string, _data?: EventData): void {}
  function trackSale(_sale: Sale): void {}
  function trackError(_error: unknown, _fatal = false): void {}

  return { trackView, trackEvent, trackSale, trackError }
})
