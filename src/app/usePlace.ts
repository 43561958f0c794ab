import { inject, type InjectionKey } from 'vue'
import type { LocationQuery } from 'vue-router'

/**
 * Where a screen stands. It never changes during the screen's life: another address is another screen.
 * (The router's own current route does change under a screen that waits in the cache.)
 */
export interface Place {
  state: string
  /** Address without query, as far as this frame or screen reaches. */
  address: string
  template: string
  params: Record<string, string>
  query: LocationQuery
}

export const placeKey: InjectionKey<Place> = Symbol('place')

/** Whether the view area around a screen still shows it, or already another one. */
export const isShownKey: InjectionKey<(place: Place) => boolean> = Symbol('is shown')

/** Whether the window around something is open. One that closes is still seen for a moment. */
export const isOpenKey: InjectionKey<() => boolean> = Symbol('is open')

/** The place of the screen or frame whose setup calls this. */
export function usePlace(): Place {
  const place = inject(placeKey)
  if (!place) throw new Error('Not inside a screen.')
  return place
}
