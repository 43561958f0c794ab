import { inject, type InjectionKey } from 'vue'
import type { LocationQuery } from 'vue-router'

/**
 * The address of a screen. It stays the same as long as the screen exists, since each address gets its own screen.
 * Use this instead of the router's current route, which changes while the screen is hidden.
 */
export interface Place {
  state: string
  /** The address without its query, up to the part for this frame or screen. */
  address: string
  template: string
  params: Record<string, string>
  query: LocationQuery
}

export const placeKey: InjectionKey<Place> = Symbol('place')

/** Whether `ViewArea` still shows this screen. */
export const isShownKey: InjectionKey<(place: Place) => boolean> = Symbol('is shown')

/** Whether the surrounding window is open. False as soon as it starts to close, while it is still visible. */
export const isOpenKey: InjectionKey<() => boolean> = Symbol('is open')

/** The place of the screen or frame that calls this in its setup. */
export function usePlace(): Place {
  const place = inject(placeKey)
  if (!place) throw new Error('Not inside a screen.')
  return place
}
