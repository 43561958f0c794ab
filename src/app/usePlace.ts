import { inject, type InjectionKey } from 'vue'
import type { LocationQuery } from 'vue-router'

/**
 * The address of a screen. It never changes while the screen lives: another address is another screen. (Don't use the
 * router's current route for this: it changes while a screen waits in the cache.)
 */
export interface Place {
  state: string
  /** Address without query, up to the part that belongs to this frame or screen. */
  address: string
  template: string
  params: Record<string, string>
  query: LocationQuery
}

export const placeKey: InjectionKey<Place> = Symbol('place')

/** Whether the view area still shows this screen. */
export const isShownKey: InjectionKey<(place: Place) => boolean> = Symbol('is shown')

/** Whether the surrounding window is open. A closing window stays visible for a moment. */
export const isOpenKey: InjectionKey<() => boolean> = Symbol('is open')

/** The place of the screen or frame that calls this in its setup. */
export function usePlace(): Place {
  const place = inject(placeKey)
  if (!place) throw new Error('Not inside a screen.')
  return place
}
